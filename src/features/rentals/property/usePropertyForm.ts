/*
 * Holds a property as editable texts and turns them back into a record on saving, for both a new
 * property and an existing one. Without a property the texts start empty with the kind set to
 * building.
 */
import { saveProperty } from '@/books/rentals/properties'
import type { RecordId } from '@/core/records/record'
import type { PropertyKind, RentalProperty } from '@/core/rentals/leases'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'

type PropertyTexts = {
  readonly name: string
  readonly kind: PropertyKind
  readonly address: string
  readonly value: string
  readonly note: string
}

/** A property as it is typed, and its saving. */
export function usePropertyForm(property: RentalProperty | undefined, onSaved: (id: RecordId) => void) {
  const decimals = useSetting('decimals')
  // A value that is missing or 0 starts as an empty text, so the placeholder shows.
  const { fields, type, isTyped, id } = useTypedFields<PropertyTexts>(
    () => ({
      name: property?.name ?? '',
      kind: property?.kind ?? 'building',
      address: property?.address ?? '',
      value: property?.value ? toDecimalString(property.value, decimals) : '',
      note: property?.note ?? '',
    }),
    `property ${property?.id}`,
  )
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      const value = parseFilled(fields.value, decimals, property?.value)
      // The parsed value comes after the spread to replace the typed text. A new property takes
      // the id from useTypedFields.
      onSaved(await saveProperty({ ...fields, id: property?.id ?? id, value }))
    })

  return { fields, type, isTyped, isBusy, error, save }
}

export type PropertyFormState = ReturnType<typeof usePropertyForm>

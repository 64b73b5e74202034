/*
 * Holds the typed state of the form for one rental unit and saves it. The texts start from the
 * given unit, or from blanks and the kind 'flat' for a new one, and area and rent stay strings
 * until save parses them. The name shown is the typed one or else a suggestion, which is worked
 * out on each render from the kind and the property's units.
 */
import { saveUnit } from '@/books/rentals/units'
import type { RecordId } from '@/core/records/record'
import { nextUnitNames, type RentalUnit, type UnitKind, unitKindLabel } from '@/core/rentals/leases'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'

export type UnitFormProps = {
  propertyId: RecordId
  /** All of that property. */
  units: readonly RentalUnit[]
  unit?: RentalUnit
  onClose: () => void
}

type UnitTexts = {
  readonly kind: UnitKind
  /** Absent while the suggested one stands. */
  readonly name: string | undefined
  readonly floor: string
  readonly area: string
  readonly rent: string
  readonly furnished: boolean
  readonly maintenance: boolean
  readonly note: string
}

/** A unit as it is typed, and its saving. */
export function useUnitForm({ propertyId, units, unit, onClose }: UnitFormProps) {
  const decimals = useSetting('decimals')
  const { fields, type, isTyped, id } = useTypedFields<UnitTexts>(
    () => ({
      kind: unit?.kind ?? 'flat',
      name: unit?.name,
      floor: unit?.floor ?? '',
      area: unit?.area ? String(unit.area) : '',
      rent: unit?.rent ? toDecimalString(unit.rent, decimals) : '',
      furnished: unit?.furnished ?? false,
      maintenance: unit?.maintenance ?? false,
      note: unit?.note ?? '',
    }),
    `unit ${unit?.id ?? propertyId}`,
  )
  const { isBusy, error, submit } = useSubmit()

  // The kind's own label stands in when nextUnitNames returns an empty list.
  const suggestion = nextUnitNames(fields.kind, 1, units)[0] ?? unitKindLabel(fields.kind)
  // Only undefined gives way to the suggestion: a name cleared to an empty string stays empty and
  // goes to saveUnit like that.
  const name = fields.name ?? suggestion

  const save = () =>
    submit(async () => {
      const [area, rent] = [parseQty(fields.area), parseFilled(fields.rent, decimals, unit?.rent)]
      // The spread comes first, so that the resolved name and the parsed area and rent replace the
      // raw texts. A rejected save never reaches onClose, which leaves the form open.
      await saveUnit({ ...fields, id: unit?.id ?? id, propertyId, name, area, rent })
      onClose()
    })

  return {
    fields: { ...fields, name },
    type,
    /** A suggested name follows the kind, one of the user's own stays. */
    changeKind: (kind: UnitKind) => type(!unit && name === suggestion ? { kind, name: undefined } : { kind }),
    isTyped,
    isBusy,
    error,
    save,
  }
}

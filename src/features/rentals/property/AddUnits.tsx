/*
 * Collects a kind, a count and a rent, and creates that many units under one property in a single
 * call. The typed texts live in useTypedFields and are parsed on each render, so the names shown
 * under the form follow every keystroke. Those names also decide whether the form is complete:
 * with none to add, it counts as incomplete.
 */
import { addUnits } from '@/books/rentals/units'
import { nextUnitNames, UNIT_KINDS, type UnitKind } from '@/core/rentals/leases'
import { counted, NOUNS } from '@/core/values/counted'
import { parseMoney } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { Picker } from '@/ui/pickers/Picker'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import type { UnitFormProps } from './useUnitForm'

/** A whole building's flats at once, numbered on from those that it has. */
export function AddUnits({ propertyId, units, onClose }: Omit<UnitFormProps, 'unit'>) {
  const decimals = useSetting('decimals')
  const { fields, type, isTyped } = useTypedFields(
    () => ({ kind: 'flat' as UnitKind, count: '', rent: '' }),
    `units of ${propertyId}`,
  )
  const saving = useSubmit()
  const { kind } = fields
  // A fraction is cut down, so 2.7 asks for 2 units.
  const count = Math.floor(parseQty(fields.count))
  const names = nextUnitNames(kind, count, units)

  const save = () =>
    saving.submit(async () => {
      // Only the kind and count are sent, not the previewed names. The sheet closes after the
      // write has succeeded; if addUnits rejects, onClose is not reached and the typed values
      // stay.
      await addUnits({ propertyId, kind, count, rent: parseMoney(fields.rent, decimals) })
      onClose()
    })

  return (
    <FormSheet
      title="أضف عدة وحدات"
      action="أضف الوحدات"
      saving={saving}
      incomplete={names.length === 0}
      isTyped={isTyped}
      onSave={save}
      onClose={onClose}
    >
      <Picker
        label="نوع الوحدة"
        value={kind}
        options={UNIT_KINDS}
        onChange={(chosen) => type({ kind: chosen })}
      />
      <Field label="العدد">
        <NumericInput
          autoFocus
          placeholder="0"
          value={fields.count}
          onChangeText={(text) => type({ count: text })}
        />
      </Field>
      <Field label="الإيجار المطلوب شهريًا" hint="اختياري، لكل وحدة.">
        <NumericInput placeholder="0" value={fields.rent} onChangeText={(rent) => type({ rent })} />
      </Field>
      {names.length > 0 && <Muted role="status">{previewOf(names)}</Muted>}
    </FormSheet>
  )
}

/**
 * Expects at least one name, which the caller checks first. One name is shown alone; three names
 * give the counted noun and just the first and last of them.
 */
function previewOf(names: readonly string[]): string {
  const [first, last] = [names[0], names.at(-1)]
  return names.length === 1
    ? `تُضاف: ${first}`
    : `تُضاف ${counted(names.length, NOUNS.unit)}: من ${first} إلى ${last}`
}

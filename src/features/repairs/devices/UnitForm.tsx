/*
 * Edits a device's two numbers and its note, or deletes the device after a question. Saving and
 * deleting each have their own submit state, and the sheet shows them as one: busy if either is,
 * with the saving error first. Each action clears the other's error when it starts, so an old
 * refusal does not hide a new one. Both end in onDone once the write has succeeded.
 */
import { deleteUnit, deleteUnitProblem, editUnit } from '@/books/stock/serialUnits'
import type { SerialUnit } from '@/core/stock/serials'
import { refuseIf } from '@/core/values/refusal'
import { numberField } from '@/features/stock/serials/numberField'
import { showAlert } from '@/platform/device/alerts'
import { useUnitStates } from '@/store/views/serialUnits'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { refusalText } from '@/ui/notices/refusals'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Corrects what was typed for a device, or takes it out of the register. */
export function UnitForm({ unit, onDone }: { unit: SerialUnit; onDone: () => void }) {
  const { c } = useTheme()
  // fields is what the inputs show, and typed is what gets saved. Missing values open as empty
  // text because the inputs need strings.
  const { fields, typed, type, isTyped } = useTypedFields(
    () => ({ serial: unit.serial, serial2: unit.serial2 ?? '', note: unit.note ?? '' }),
    `device ${unit.id}`,
  )
  // Stays undefined until the unit states are there, and the warning is simply not drawn then.
  const sale = useUnitStates()?.get(unit.id)?.sale
  const saving = useSubmit()
  const deleting = useSubmit((error) => refusalText(error, 'تعذّر الحذف. حاول مجددًا.'))

  const save = () =>
    saving.submit(async () => {
      deleting.setError(undefined)
      // Sends typed, not fields, so a number corrected elsewhere is not overwritten by the one
      // this form opened with. With nothing typed the change is empty.
      await editUnit(unit.id, typed ?? {})
      onDone()
    })

  const remove = () =>
    deleting.submit(async () => {
      saving.setError(undefined)
      // Checked before the question is asked, so nobody confirms a deletion that would be refused.
      // This submit only opens the alert and does not wait for the answer; the destructive button
      // starts a second submit that deletes.
      refuseIf(deleteUnitProblem(unit.id))
      showAlert({
        title: 'حذف هذا الجهاز؟',
        message: 'يُحذف رقمه من سجل الأجهزة. الكمية في المخزون لا تتغير.',
        buttons: [
          { text: 'تراجع', style: 'cancel' },
          { text: 'احذف', style: 'destructive', onPress: () => deleting.submit(removeNow) },
        ],
      })
    })

  // Runs only from the alert's button. If deleteUnit rejects, onDone is skipped and the sheet
  // stays open with the error.
  async function removeNow(): Promise<void> {
    await deleteUnit(unit.id)
    onDone()
  }

  return (
    <FormSheet
      title="تعديل رقم الجهاز"
      saving={{
        isBusy: saving.isBusy || deleting.isBusy,
        error: saving.error ?? deleting.error,
      }}
      isTyped={isTyped}
      onSave={save}
      onClose={onDone}
    >
      {sale && (
        <Hint tone={c.warn}>{`هذا الجهاز مباع في فاتورة رقم ${sale.number}، فيتغيّر رقمه فيها أيضًا.`}</Hint>
      )}
      <Field label="IMEI 1 أو الرقم التسلسلي">
        <Input {...numberField(fields.serial)} onChangeText={(serial) => type({ serial })} />
      </Field>
      <Field label="IMEI 2 (اختياري)">
        <Input {...numberField(fields.serial2)} onChangeText={(serial2) => type({ serial2 })} />
      </Field>
      <Field label="ملاحظة (اختياري)">
        <Input
          placeholder="مثال: مستعمل، البطارية 86%"
          value={fields.note}
          onChangeText={(note) => type({ note })}
        />
      </Field>
      <Button
        variant="danger"
        disabled={saving.isBusy || deleting.isBusy}
        icon={<FlatIcon name="trash-bin-trash" size={18} color={c.debt} />}
        onPress={remove}
      >
        احذف هذا الجهاز
      </Button>
    </FormSheet>
  )
}

/*
 * Writes off the home money that remains after a debt in a foreign currency was paid. The residues
 * are found from the supplier's ledger, and their total is offered as the amount. What the user
 * leaves or types there is split back over the residues, and these pieces are what gets written,
 * all under today's date.
 */
import { addExchangeDifferences } from '@/books/parties/entries'
import { foreignDecimals, HOME_CURRENCY } from '@/core/money/currencies'
import { fxResidues, payablesOf, splitResidue } from '@/core/parties/foreignPayables'
import { isoDay } from '@/core/values/days'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { usePeriodLock, useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { FormSheet } from '@/ui/sheets/FormSheet'
import type { SupplierLedger } from './SupplierPage'

/**
 * The home currency's own decimals serve for writing the first amount, for reading the typed one
 * and for the split, so the three round alike.
 */
const DECIMALS = foreignDecimals(HOME_CURRENCY)

/** Clears the dinars that are left in the account of a debt which was paid off in its own currency. */
export function ExchangeDifferenceSheet({
  ledger,
  onClose,
}: {
  ledger: SupplierLedger
  onClose: () => void
}) {
  const { supplier } = ledger
  const symbol = useSetting('currencySymbol')
  const residues = fxResidues(payablesOf(ledger))
  // Residues may have either sign, so their sizes are added: 3 and -2 offer 5, where a plain sum
  // would offer 1.
  const left = sumOf(residues, ({ amount }) => Math.abs(amount))
  // The key holds the supplier's id, so typed fields of one supplier are not mixed with another's.
  // The id that comes back is handed to the write below.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({ amount: toDecimalString(left, DECIMALS), note: '' }),
    `exchange difference ${supplier.id}`,
  )
  // The lock is asked about today because the entry is written under today.
  const saving = useSubmit(refusalText, usePeriodLock(isoDay()))
  // Split again on each render from the typed text. An amount that yields no pieces leaves the
  // sheet incomplete.
  const pieces = splitResidue(residues, parseMoney(fields.amount, DECIMALS), DECIMALS)

  // The sheet closes only after the write has finished. If the write fails, onClose is not reached
  // and the typed text stays on screen.
  const save = () =>
    saving.submit(async () => {
      await addExchangeDifferences(supplier.id, pieces, isoDay(), fields.note, id)
      onClose()
    })

  return (
    <FormSheet
      title="فرق صرف"
      action="حفظ"
      saving={saving}
      incomplete={pieces.length === 0}
      isTyped={isTyped}
      onSave={save}
      onClose={onClose}
    >
      <Field
        label={`المبلغ (${symbol})`}
        hint="ما بقي في الحساب بالدينار من دين سُدّد كله بعملته، لأن سعر الصرف تغيّر."
      >
        <NumericInput
          autoFocus
          placeholder="0"
          value={fields.amount}
          onChangeText={(amount) => type({ amount })}
        />
      </Field>
      <Field label="ملاحظة" hint="اختيارية">
        <Input placeholder="سبب القيد" value={fields.note} onChangeText={(note) => type({ note })} />
      </Field>
    </FormSheet>
  )
}

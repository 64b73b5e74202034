/*
 * Takes a deposit on a ticket. The typed text is parsed on each render, and the parsed amount
 * decides whether the form is complete and is what gets saved. Saving sends it with the tender and
 * the id of the typed form, and then closes the sheet through onDone.
 */
import { takeWorkOrderDeposit } from '@/books/repairs/delivery'
import type { WorkOrder } from '@/core/repairs/workOrders'
import { parseMoney } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { FormSheet } from '@/ui/sheets/FormSheet'

/**
 * Exported so that the same promise can be worded alike elsewhere.
 */
export const DEPOSIT_HINT = 'يبقى رصيدًا للزبون ويُخصم من فاتورة التسليم.'

/**
 * onDone serves both for closing and for having saved, so the caller is not told which of the two
 * it was.
 */
export function DepositForm({ ticket, onDone }: { ticket: WorkOrder; onDone: () => void }) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // The id belongs to the typed form and is not made inside `save`, so a second try from the same
  // form does not make up a new one.
  const {
    fields,
    type,
    isTyped,
    id: entryId,
  } = useTypedFields(() => ({ amount: '', ...USUAL_TENDER }), `repair deposit ${ticket.id}`)
  const tender = useTender('in', fields, type, { asksDrawer: true })
  const saving = useSubmit((error) => refusalText(error, 'تعذّر تسجيل العربون. حاول مجددًا.'))
  const amount = parseMoney(fields.amount, decimals)

  const save = () =>
    saving.submit(async () => {
      const { method, bankAccountId, drawerOf } = tender
      // Awaited before onDone: a deposit that is refused leaves the sheet open with its text.
      await takeWorkOrderDeposit(ticket.id, { amount, method, bankAccountId, drawerOf, entryId })
      onDone()
    })

  return (
    <FormSheet
      title="استلام عربون"
      action="سجّل العربون"
      saving={saving}
      incomplete={amount <= 0}
      isTyped={isTyped}
      onSave={save}
      onClose={onDone}
    >
      <Field label={`المبلغ (${symbol})`} hint={DEPOSIT_HINT}>
        <NumericInput
          autoFocus
          placeholder="0"
          value={fields.amount}
          onChangeText={(text) => type({ amount: text })}
        />
      </Field>
      <TenderFields label="طريقة الدفع" tender={tender} />
    </FormSheet>
  )
}

/** Records money against one document: a payment on a sale, or what is given back on a return. */
import { StyleSheet } from 'react-native'

import { formatMoneyWithSymbol } from '@/core/values/money'
import { BankAccountPicker } from '@/features/parties/BankAccountPicker'
import { ChequeHint } from '@/features/parties/OpenCheques'
import { SubstituteNote } from '@/features/parties/TenderFields'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { useRecord } from '@/store/state/snapshot'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { OptionRows } from '@/ui/forms/OptionRows'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { FromAdvance, FromCredit } from './FromCredit'
import { type PaymentTerms, usePaymentForm } from './usePaymentForm'

/**
 * `refund` turns the wording round to money given back, leaves out the advance and the cheque
 * hint, and tells the drawer field that money goes out.
 */
type PaymentSheetProps = PaymentTerms & { symbol: string; refund?: boolean; onClose: () => void }

/** Draw it only while it is open, so that each opening starts afresh. */
export function PaymentSheet({ symbol, refund, onClose, ...terms }: PaymentSheetProps) {
  const { c } = useTheme()
  // onDone travels inside `terms` to the form, which calls it with the id of the saved payment.
  // Paying from credit or from an advance hands back no id here, so those two buttons end in
  // onClose instead.
  const form = usePaymentForm(terms)
  const { fields, type, tender } = form
  // The form applies the same default to `uncovered`. Change both together, or the amount it
  // proposes and the covered part shown above it will no longer add up to `remaining`.
  const { invoiceId, remaining, uncovered = remaining, decimals } = terms
  // Read for its project, which decides how it may be paid from credit, and for its customer,
  // whose open cheques are hinted at.
  const sale = useRecord('invoices', invoiceId)
  // With 90_000 remaining and 40_000 uncovered this is 50_000: the card mentions it, FromCredit
  // offers it, and the field proposes the other 40_000. Where the caller gives no `uncovered` it
  // is 0, and both the mention and the offer vanish.
  const covered = remaining - uncovered

  // The button is disabled while the amount is zero or too high, and save checks the same
  // condition again before it books anything.
  const footer = (
    <>
      <RefusalNote text={form.error} />
      <Button busy={form.isBusy} disabled={!form.canSave} onPress={form.save}>
        {refund ? 'تسجيل المبلغ' : 'تسجيل الدفعة'}
      </Button>
    </>
  )

  // FromAdvance gets the whole remainder because it caps the amount itself, while FromCredit gets
  // a part that is already worked out. A sale of a project can show the first but not the second,
  // so credit tied to a project's terms is not offered as free balance.
  return (
    <EditSheet
      title={refund ? 'تسجيل مبلغ مُعاد' : 'تسجيل دفعة'}
      footer={footer}
      isTyped={form.isTyped}
      onClose={onClose}
    >
      <Card style={styles.remaining}>
        <Muted>المتبقي على هذا المستند</Muted>
        <Money value={remaining} decimals={decimals} symbol={symbol} tone={c.debt} size={28} />
        {covered > 0 && (
          <Muted>{`يغطي رصيده ${formatMoneyWithSymbol(covered, decimals, symbol)} منها.`}</Muted>
        )}
      </Card>
      {!refund && <FromAdvance invoiceId={invoiceId} amount={remaining} onPaid={onClose} />}
      {/* How a project's sales are paid, its terms say. */}
      {!sale?.projectId && (
        <FromCredit invoiceId={invoiceId} amount={covered} source="رصيده" onPaid={onClose} />
      )}
      <Field label="المبلغ المدفوع" hint={form.problem && <Hint tone={c.debt}>{form.problem}</Hint>}>
        <NumericInput
          autoFocus
          value={fields.amount}
          onChangeText={(amount) => type({ amount })}
          style={[styles.amount, form.problem && { borderColor: c.debt, outlineColor: c.debt }]}
        />
      </Field>
      <DayField label="التاريخ" value={fields.day} onChange={(day) => type({ day })} />
      <Field label="طريقة الدفع">
        <OptionRows
          value={tender.method}
          onChange={tender.setMethod}
          options={tender.methods.map(({ id, label }) => ({ value: id, label }))}
        />
      </Field>
      <BankAccountPicker
        label={refund ? 'من أي حساب' : undefined}
        method={tender.method}
        value={tender.chosenBank}
        onChange={tender.setChosenBank}
      />
      <SubstituteNote tender={tender} />
      {!refund && (
        <ChequeHint kind="received" partyId={sale?.customerId} method={tender.method} amount={form.amount} />
      )}
      <CashDrawerField drawer={tender.drawer} comesIn={!refund} />
    </EditSheet>
  )
}

const styles = StyleSheet.create({
  remaining: { alignItems: 'center', gap: 2, paddingVertical: 12 },
  amount: { fontSize: 22 },
})

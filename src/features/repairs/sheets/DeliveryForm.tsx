/*
 * Hands a device back to its customer and bills the work where the ticket has lines. The typed
 * payment becomes `paidNow`, which goes two ways: to PaidNote, which tells before saving what he
 * will owe or have left, and on save to deliverWorkOrder together with the tender. The id of the
 * sale, if there is one, comes back from that call and is passed to onDone. When the call fails,
 * onDone is not reached and the error is turned into a refusal text.
 */
import { deliverWorkOrder } from '@/books/repairs/delivery'
import type { RecordId } from '@/core/records/record'
import type { TicketFigures, WorkOrder } from '@/core/repairs/workOrders'
import { overpaidProblem } from '@/core/sales/payment'
import { toName } from '@/core/values/arabicText'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { TicketSum } from '@/features/repairs/TicketSum'
import { useMoneyText } from '@/store/views/moneyText'
import { useCreditOf } from '@/store/views/parties'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type DeliveryFormProps = {
  ticket: WorkOrder
  figures: TicketFigures
  /** With the id of the new sale, or without one where there was nothing to bill. */
  onDone: (invoiceId: RecordId | undefined) => void
  onClose: () => void
}

export function DeliveryForm({ ticket, figures, onDone, onClose }: DeliveryFormProps) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // An empty list counts like no list: the payment field is left out, and both the payment and the
  // total are taken as 0.
  const isBilled = Boolean(ticket.lines?.length)
  const { planned, due } = figures
  // The payment starts as all that is due, so saving it untouched settles the bill. Lines of
  // 80_000 with a deposit of 30_000 open the field at "50" with three decimals. The ticket id in
  // the key keeps the typing of one ticket apart from that of another.
  const { fields, type, isTyped } = useTypedFields(
    () => ({ paid: isBilled && due > 0 ? toDecimalString(due, decimals) : '', ...USUAL_TENDER }),
    `repair delivery ${ticket.id}`,
  )
  const tender = useTender('in', fields, type, { asksDrawer: true })
  const saving = useSubmit((error) => refusalText(error, 'تعذّر التسليم. حاول مجددًا.'))
  // `due` goes along with the text because the field was filled in from it.
  const paidNow = isBilled ? parseFilled(fields.paid, decimals, due) : 0

  const deliver = () =>
    saving.submit(async () => {
      // The tender is sent even where nothing is paid and its fields were not shown, so a method
      // here does not mean that money came in.
      const { method, bankAccountId, drawerOf } = tender
      onDone(await deliverWorkOrder(ticket.id, { paidNow, method, bankAccountId, drawerOf }))
    })

  return (
    <FormSheet
      title="تسليم الجهاز"
      action={isBilled ? 'سلّم وأصدر الفاتورة' : 'سلّم الجهاز'}
      saving={saving}
      isTyped={isTyped}
      onSave={deliver}
      onClose={onClose}
    >
      <Card style={{ gap: 10 }}>
        {isBilled ? (
          <TicketSum ticket={ticket} figures={figures} />
        ) : (
          <Muted>
            لا قطع ولا مصنعية على التذكرة، فلا تصدر فاتورة. أضفها أولًا من «القطع والمصنعية» إن كان للإصلاح
            ثمن.
          </Muted>
        )}
      </Card>
      {isBilled && (
        <Field label={`المبلغ المدفوع الآن (${symbol})`} hint="ما لا يُدفع الآن يبقى دَينًا على الزبون.">
          <NumericInput placeholder="0" value={fields.paid} onChangeText={(paid) => type({ paid })} />
        </Field>
      )}
      <PaidNote ticket={ticket} deposit={figures.deposit} total={isBilled ? planned : 0} paidNow={paidNow} />
      {paidNow > 0 && <TenderFields label="طريقة الدفع" tender={tender} />}
    </FormSheet>
  )
}

type PaidNoteProps = { ticket: WorkOrder; deposit: number; total: number; paidNow: number }

/** His deposit may have paid another sale since: what he will owe is told from the credit that he has now. */
function PaidNote({ ticket, deposit, total, paidNow }: PaidNoteProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  // The deposit is part of this credit already, so it is not taken off a second time below.
  const credit = useCreditOf(ticket.customerId) ?? 0
  // Measured against the whole total and not against what is due, and told before any sum of what
  // is owed.
  const problem = overpaidProblem(paidNow, total)
  if (problem) return <Hint tone={c.debt}>{problem}</Hint>
  // Above zero he owes, below zero he has credit left. 80_000 less 20_000 paid less 30_000 credit
  // leaves 30_000 to pay; with nothing billed, 0 - 0 - 30_000 leaves 30_000 to him.
  const owed = total - paidNow - credit
  if (owed > 0) return <Hint tone={c.warn}>{`يبقى على ${ticket.customerName} ${written(owed)}.`}</Hint>
  // He stands at the counter, and expects what is left of his deposit.
  if (owed === 0 || !(deposit > 0)) return null
  // `owed` is below zero from here on, hence the minus sign when it is written.
  return (
    <Hint tone={c.warn}>
      {`يبقى ${toName(ticket.customerName)} ${written(-owed)} رصيدًا عندك. لتردّها له افتح حسابه بعد التسليم.`}
    </Hint>
  )
}

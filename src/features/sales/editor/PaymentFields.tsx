/*
 * Draws how a sale is settled, and the validity day for documents that are not sales. Small
 * functions of the form decide from its figures which groups of fields appear, so typing an amount
 * can add or remove the method, the due day and the notes. Segmented choices and tender picks
 * write to the held form, and the notes read from it. One note also writes: it copies the
 * customer's current credit into the form, from which the figures are then read again.
 */
import { useEffect } from 'react'

import { givingWay } from '@/books/sales/handedOver'
import { vouchersOf } from '@/core/parties/voucherNumbers'
import { NO_ROWS } from '@/core/records/lists'
import type { PaymentType } from '@/core/sales/invoice'
import { sumPayments } from '@/core/sales/payment'
import { toName } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { ChequeHint } from '@/features/parties/OpenCheques'
import { PaymentChangeHint } from '@/features/parties/PaymentChangeHint'
import { TenderFields } from '@/features/parties/TenderFields'
import { type TenderChoice, useTender } from '@/features/parties/useTender'
import { getData } from '@/store/state/snapshot'
import { useInvoice } from '@/store/views/invoices'
import { useClosings } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useCreditOf } from '@/store/views/parties'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { changeForm } from '@/ui/forms/heldForm'
import { NumericInput } from '@/ui/forms/Input'
import { DayField } from '@/ui/pickers/DayField'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { formFigures, mayKeepMoney, paidProblem, paymentChangeOf } from './formFigures'
import { useFormField, useFormValue, useHeldForm } from './heldForm'
import {
  agreedPayment,
  DUE_PRESETS,
  dueDayOf,
  type InvoiceForm,
  leavingPayments,
  withPaymentType,
} from './invoiceForm'
import { useClaim } from './useClaim'
import { useFormPricing } from './useFormPricing'

const PAYMENT_TYPES = [
  { value: 'cash', label: 'مدفوعة كاملة' },
  { value: 'credit', label: 'آجلة' },
] as const

/**
 * Stands for no due day in the segmented control, whose other values are numbers of days.
 */
const NO_DUE_DAY = 0

const DUE_OPTIONS = [
  ...DUE_PRESETS.map((days) => ({ value: days, label: counted(days, NOUNS.day) })),
  { value: NO_DUE_DAY, label: 'بلا موعد' },
]

/** A new sale that is paid at once asks how, even before it has a total. */
function takesMoney(form: InvoiceForm): boolean {
  // On a saved sale only additional money needs a method: a change of 20 asks for one, a change of
  // 0 or -20 does not.
  if (form.saved) return paymentChangeOf(form) > 0
  const { paid, fromCredit } = formFigures(form)
  // A new cash sale with paid 0 and no credit used still asks. Once 50 comes from credit and
  // nothing else is paid, the question goes away.
  return paid > 0 || (form.paymentType === 'cash' && fromCredit === 0)
}

/** Nothing has to fall due once the customer's credit covers the rest, or has paid it all. */
function leavesDebt(form: InvoiceForm): boolean {
  const { owed, fromCredit } = formFigures(form)
  const isCovered = fromCredit > 0 || form.saved?.isCovered
  // With nothing owed, the due day still shows while no credit is used, as on an empty credit
  // sale: owed 0 and fromCredit 0 give true. With fromCredit 80 and owed 0 it is false, and with
  // owed 20 it is true again.
  return form.paymentType === 'credit' && (owed > 0 || !isCovered)
}

/** How a sale is paid: what comes in now and by which way, and when the rest falls due. */
export function PaymentFields() {
  const held = useHeldForm()
  const paymentType = useFormValue((form) => form.paymentType)
  const { customer } = useFormPricing()
  const asksMethod = useFormValue(takesMoney)
  const asksDueDay = useFormValue(leavesDebt)
  const choose = (chosen: PaymentType) => {
    const form = held.get()
    // A saved total of 100 edited to 80 counts as cheaper. A new sale is compared with 0, so its
    // total of 80 does not.
    const isCheaper = formFigures(form).total < (form.saved?.invoice.total ?? 0)
    held.set(withPaymentType(form, chosen, { customer, isCheaper }))
  }
  return (
    <>
      <Field label="الدفع">
        <Segmented options={PAYMENT_TYPES} value={paymentType} onChange={choose} />
      </Field>
      {paymentType === 'credit' && <PaidField />}
      {/* They come and go as the amount is typed. Above the field they would push it from under the thumb. */}
      <LeavingMoneyNote />
      <PaymentChangeNote />
      <CreditNote />
      {asksMethod && <MethodFields />}
      {asksDueDay && <DueFields />}
    </>
  )
}

function PaidField() {
  const { c } = useTheme()
  const [text, setText] = useFormField('paidText')
  const claimed = useClaim().figures?.total
  const problem = useFormValue((form) => paidProblem(form, claimed))
  return (
    <Field
      label={useHeldForm().get().saved ? 'المدفوع حتى الآن' : 'المدفوع الآن'}
      hint={problem && <Hint tone={c.debt}>{problem}</Hint>}
    >
      <NumericInput
        placeholder="0"
        value={text}
        onChangeText={setText}
        style={problem && { borderColor: c.debt, outlineColor: c.debt }}
      />
    </Field>
  )
}

function MethodFields() {
  const held = useHeldForm()
  const method = useFormValue((form) => form.method)
  const bankAccountId = useFormValue((form) => form.bankAccountId)
  const drawerOf = useFormValue((form) => form.drawerOf)
  const chosen = { method, bankAccountId, drawerOf }
  // Whoever says by which way it is paid has said that it is paid.
  const change = (picked: TenderChoice) => changeForm(held, { ...picked, isPaidAsUsual: undefined })
  const tender = useTender('in', chosen, change, { asksDrawer: true })
  const partyId = useFormValue(({ party }) => party.id)
  // For a saved sale the cheque hint concerns only the money that is added now, not what was paid
  // earlier.
  const amount = useFormValue((form) => (form.saved ? paymentChangeOf(form) : formFigures(form).paid))
  return (
    <>
      <TenderFields label="طريقة الدفع" flow={false} tender={tender} />
      <ChequeHint kind="received" partyId={partyId} method={tender.method} amount={amount} />
    </>
  )
}

function DueFields() {
  const [due, setDue] = useFormField('due')
  const date = useFormValue((form) => form.date)
  // `due` holds a picked day or a preset, and each setter replaces the whole object, so choosing
  // one drops the other. The day is worked out again with the document's date on each render, so a
  // preset needs no update when that date moves. After a picked day no preset is highlighted.
  const day = dueDayOf(due, date)
  return (
    <Field>
      <DayField
        future
        label="تاريخ الاستحقاق"
        value={day}
        onChange={(picked) => setDue({ day: picked })}
        onClear={() => setDue({})}
      />
      <Segmented
        options={DUE_OPTIONS}
        value={day ? due.preset : NO_DUE_DAY}
        onChange={(preset) => setDue(preset === NO_DUE_DAY ? {} : { preset })}
      />
    </Field>
  )
}

/** What the former customer of the sale had paid on his account stays there. */
function LeavingMoneyNote() {
  const { c } = useTheme()
  const written = useMoneyText()
  const { saved } = useHeldForm().get()
  const amount = useFormValue((form) => sumPayments(leavingPayments(form)))
  if (!saved || amount === 0) return null
  return (
    <Hint
      tone={c.paid}
    >{`يبقى ${toName(saved.invoice.customerName)} ${written(amount)} رصيدًا، فقد دفعها على حسابه.`}</Hint>
  )
}

/** Of what the customer paid beyond a lowered price, some may stay with the business as his credit. */
function PaymentChangeNote() {
  const { c } = useTheme()
  const written = useMoneyText()
  const closings = useClosings()
  const { saved } = useHeldForm().get()
  const change = useFormValue(paymentChangeOf)
  const paid = useFormValue((form) => formFigures(form).paid)
  const paymentType = useFormValue(agreedPayment)
  const mayKeep = useFormValue(mayKeepMoney)
  const leaving = useFormValue(leavingPayments)
  // The payments are looked up only when money goes back. The hook still has to run before the
  // early returns, so it gets undefined as its id instead of being skipped.
  const { payments = NO_ROWS } = useInvoice(change < 0 ? saved?.invoice.id : undefined) ?? {}
  if (!saved || change === 0) return null
  if (change > 0) return <PaymentChangeHint change={change} />

  const edited = { was: saved.invoice, paid, paymentType, mayKeep }
  // Payments that stay with the former customer cannot give way here, so they are removed before
  // the reduction is shared out.
  const staying = payments.filter(({ id }) => !leaving.some((payment) => payment.id === id))
  const { kept, taken, lowered } = givingWay(staying, { closings, invoices: getData().invoices }, edited)
  const receipts = lowered.flatMap(vouchersOf).map(({ number }) => `الإيصال رقم ${number}`)
  const printed = receipts.length > 0 ? ` طُبع لها ${receipts.join(' و')}.` : ''
  // The hint takes a signed change, so `taken` is negated: 20 taken from the payments is passed as
  // -20.
  return (
    <>
      <PaymentChangeHint change={-taken} printed={printed} />
      {kept > 0 && (
        <Hint tone={c.paid}>{`دفع أكثر من الإجمالي الجديد، فيبقى له ${written(kept)} رصيدًا.`}</Hint>
      )}
    </>
  )
}

/** Holds the form to the customer's credit as it stands, and says what the sale takes from it. */
function CreditNote() {
  const { c } = useTheme()
  const held = useHeldForm()
  const written = useMoneyText()
  const isClaim = useClaim().figures !== undefined
  const inBooks = useCreditOf(useFormValue((form) => form.party.id))
  const { saved } = held.get()
  const credit = isClaim ? undefined : inBooks
  // The effect runs even when the component draws nothing, so it has to stay mounted for the
  // form's credit to follow the books. For a claim the credit is cleared to undefined. The
  // comparison spares the form a change when the value is already there.
  useEffect(() => {
    if (held.get().credit !== credit) changeForm(held, { credit })
  }, [held, credit])

  const { fromCredit, paid } = useFormValue(formFigures)
  if (fromCredit === 0) return null
  // On a saved sale the paid amount may include earlier money, so what is paid now is mentioned
  // only for a new one.
  const rest = paid > 0 && !saved ? `، ويُدفع الآن ${written(paid)}` : ''
  return <Hint tone={c.paid}>{`يُخصم عند الحفظ ${written(fromCredit)} من رصيده${rest}.`}</Hint>
}

/** A quote is not paid. It only says how long it stands. */
export function ValidityField() {
  const [day, setDay] = useFormField('validUntil')
  return <DayField future label="صالح حتى" value={day} onChange={setDay} onClear={() => setDay(undefined)} />
}

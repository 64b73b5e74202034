/** What the editor holds until Save: how it starts, how a saved document fills it, and what a customer changes. */
import { isPaidAtOnce } from '@/books/sales/handedOver'
import type { Books } from '@/core/books'
import { defaultMethod } from '@/core/money/paymentMethods'
import type { TakenOff } from '@/core/parties/remaining'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { newestFirst, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { moneyAmong } from '@/core/sales/exchangedGoods'
import {
  type Discount,
  documentsByCustomer,
  type InvoiceRecord,
  type PaymentType,
  type QuoteStatus,
} from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice, sumPayments } from '@/core/sales/payment'
import { returnsOfSale } from '@/core/sales/returns'
import { type BusinessSettings, DEFAULT_SETTINGS } from '@/core/settings/settings'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { dueByTerms } from '@/core/wholesale/collections'
import { touchedLines } from '@/features/catalogue/picker/picks'
import { getData, storedRow } from '@/store/state/snapshot'
import { isAlike } from '@/store/views/likeness'
import type { CustomerChoice } from './CustomerPicker'
import { blankLine, type EditLine, editLineOf } from './editLine'

export const DUE_PRESETS = [7, 15, 30] as const

/** So many days after the document's date, or else a day of its own, or none. */
export type Due = { readonly preset?: number; readonly day?: IsoDay }

/** Without an id it is a walk-in customer, or a name that becomes a customer at the save. */
export type Party = { readonly id?: RecordId; readonly name: string; readonly phone?: string }

type Settled = TakenOff & {
  /** Its customer's credit has paid all of it, and no money came in. */
  readonly isCovered?: boolean
  /** The payments that stay with its customer once it is another's. */
  readonly fromAccount?: readonly Payment[]
}

export type InvoiceForm = {
  /** Made with the form, so that however often it is saved it stays one document. */
  readonly id: RecordId
  /** When a saved document is being changed: how it stood when it was opened. */
  readonly saved?: Settled & {
    readonly invoice: InvoiceRecord
    /** The sum of its payments. */
    readonly paid: MoneyAmount
  }
  /** The quote that a new sale carries out. */
  readonly quoteId?: RecordId
  readonly isCopy?: boolean
  /** The business's, by which every text below is read. */
  readonly decimals: number
  readonly type: 'sale' | 'quote'
  readonly salesOrder: boolean
  readonly party: Party
  /** The customer of the stored document that the first lines came from. */
  readonly pricedFor?: RecordId
  /** Set once the user chose whether it is at wholesale. Until then the customer's group decides. */
  readonly wholesale?: boolean
  readonly projectId?: RecordId
  readonly validUntil?: IsoDay
  readonly quoteStatus?: QuoteStatus
  readonly date: IsoDay
  /** Never empty. */
  readonly lines: readonly EditLine[]
  readonly discountMode: Discount['mode']
  readonly discountText: string
  readonly taxText: string
  readonly notes: string
  readonly paymentType: PaymentType
  /** A new sale is paid as its customer's last one was, until the user says how. */
  readonly isPaidAsUsual?: boolean
  readonly paidText: string
  /**
   * What the chosen customer has with the business. A sale that is new to him is paid from it first, and so is what one costs more
   * that was settled on his account.
   */
  readonly credit?: MoneyAmount
  readonly method: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  readonly due: Due
  /** These three follow the project's contract until the user sets them. */
  readonly claimOn?: boolean
  readonly retentionText?: string
  readonly recoveryText?: string
}

type FormSettings = Pick<BusinessSettings, 'decimals' | 'defaultTaxRate' | 'paymentMethods'>

type Start = Partial<Pick<InvoiceForm, 'type' | 'salesOrder' | 'projectId'>> & {
  readonly today: IsoDay
  readonly choice?: CustomerChoice
}

/** Never rounded: a rate that is left alone is saved as it was. */
export const rateText = (percent: number | undefined) => (percent ? String(percent) : '')

export function newForm(start: Start, settings: FormSettings): InvoiceForm {
  const { type = 'sale', salesOrder = false, projectId, today, choice = { name: '' } } = start
  return {
    id: newId(),
    decimals: settings.decimals,
    type,
    salesOrder: type === 'quote' && salesOrder,
    party: partyOf(choice),
    projectId,
    date: today,
    lines: [blankLine()],
    discountMode: 'amount',
    discountText: '',
    taxText: rateText(settings.defaultTaxRate),
    notes: '',
    // Over the counter most sales are paid at once. A project's work is billed first and paid later.
    paymentType: type === 'sale' && !projectId ? 'cash' : 'credit',
    paidText: '',
    method: defaultMethod(settings.paymentMethods),
    due: agreedDue(choice, today),
  }
}

/** `invoice` is a sale or a quote: a return is never edited. */
export function formOf(
  invoice: InvoiceRecord,
  paid: MoneyAmount,
  settings: FormSettings,
  settled: Settled = { takenBack: 0, adjusted: 0 },
): InvoiceForm {
  const { decimals } = settings
  const { date, dueDate, discount } = invoice
  const lines = invoice.items.map((item) => ({ ...editLineOf(item, decimals), key: newId() }))
  return {
    id: invoice.id,
    saved: { invoice, paid, ...settled },
    decimals,
    type: invoice.type === 'quote' ? 'quote' : 'sale',
    salesOrder: invoice.type === 'quote' && Boolean(invoice.salesOrder),
    party: { id: invoice.customerId, name: invoice.customerName, phone: invoice.customerPhone },
    pricedFor: invoice.customerId,
    projectId: invoice.projectId,
    validUntil: invoice.validUntil,
    quoteStatus: invoice.quoteStatus,
    date,
    lines: lines.length > 0 ? lines : [blankLine()],
    discountMode: discount?.mode ?? 'amount',
    discountText: discountTextOf(discount, decimals),
    taxText: rateText(invoice.taxRate),
    notes: invoice.notes ?? '',
    ...paidAs(paid, { invoice, ...settled }, decimals),
    method: defaultMethod(settings.paymentMethods),
    due: dueOn(dueDate, date),
  }
}

function paidAs(
  paid: MoneyAmount,
  { invoice, takenBack, isCovered }: Settled & { readonly invoice: InvoiceRecord },
  decimals: number,
): Pick<InvoiceForm, 'paymentType' | 'paidText'> {
  // What is added to a sale on account is owed, also once he has paid the rest.
  const isOnAccount = invoice.customerId && invoice.paymentType === 'credit' && !wasPaidAtOnce(invoice)
  const isPaid = !isOnAccount && paid >= invoice.total - takenBack && !isCovered
  return { paymentType: isPaid ? 'cash' : 'credit', paidText: toDecimalString(paid, decimals) }
}

const openedAs = ({ saved, decimals }: InvoiceForm) =>
  saved && paidAs(saved.paid, saved, decimals).paymentType

/** A saved sale that is paid by now is shown as such, and stays as it was agreed until the user says otherwise. */
export function agreedPayment(form: InvoiceForm): PaymentType {
  const { saved, paymentType } = form
  const isAsOpened = saved?.invoice.paymentType && paymentType === openedAs(form)
  // Once its price is corrected, only its type still tells that it was paid at once.
  const isAgreed = isAsOpened && !(paymentType === 'cash' && isReturnedOncePaid(saved.invoice))
  return isAgreed ? saved.invoice.paymentType : paymentType
}

/** Whether goods came back of a sale that was paid at once, even if it was saved as one on account. */
export const isReturnedOncePaid = (sale: InvoiceRecord): boolean =>
  returnsOfSale(getData().invoices, sale.id).length > 0 && wasPaidAtOnce(sale)

function wasPaidAtOnce(sale: InvoiceRecord): boolean {
  const { invoices, payments } = getData()
  return isPaidAtOnce(sale, paymentsByInvoice(payments).get(sale.id) ?? NO_ROWS, invoices)
}

type Owned = Pick<InvoiceForm, 'saved' | 'party'>

/** Whether a saved document is no longer its customer's. */
export const isGivenAway = ({ saved, party }: Owned) =>
  saved !== undefined && party.id !== saved.invoice.customerId

/** The payments that a saved document loses with its customer. */
export function leavingPayments(form: Owned): readonly Payment[] {
  return (isGivenAway(form) && form.saved?.fromAccount) || NO_ROWS
}

/** What had been paid on a saved document, without those. */
export function paidBefore(form: Owned): MoneyAmount | undefined {
  return form.saved && form.saved.paid - sumPayments(leavingPayments(form))
}

export function typedPaid(form: InvoiceForm): MoneyAmount {
  return parseFilled(form.paidText, form.decimals, paidBefore(form))
}

/** Whether the user says what has been paid. What had been paid before may exceed a lowered total, and says nothing. */
export function isPaidTyped(form: InvoiceForm): boolean {
  return form.type === 'sale' && form.paymentType === 'credit' && typedPaid(form) !== paidBefore(form)
}

type NewTerms = Pick<CustomerChoice, 'customer'> & {
  readonly today: IsoDay
  readonly sellsDevices: (productId: RecordId) => boolean
}

/** A new sale with the goods and terms of another document: a copy of it, or what a quote becomes. */
export function saleFormFrom(
  invoice: InvoiceRecord,
  settings: FormSettings,
  { today, customer, sellsDevices }: NewTerms,
): InvoiceForm {
  const { saved: _saved, quoteStatus: _status, validUntil: _until, ...terms } = formOf(invoice, 0, settings)
  return {
    ...terms,
    id: newId(),
    quoteId: invoice.type === 'quote' ? invoice.id : undefined,
    isCopy: invoice.type === 'sale' || undefined,
    type: 'sale',
    party: customer ? partyOf({ name: customer.name, customer }) : terms.party,
    salesOrder: false,
    date: today,
    paidText: '',
    due: agreedDue({ customer }, today),
    // The devices of the first are sold already, and its lines are not this document's.
    lines: terms.lines.map(({ saved: copied, units: _units, ...rest }) => {
      const line = { ...rest, copied }
      return line.productId && sellsDevices(line.productId) ? { ...line, units: [] } : line
    }),
  }
}

function discountTextOf(discount: Discount | undefined, decimals: number): string {
  if (!discount?.value) return ''
  return discount.mode === 'percent' ? rateText(discount.value) : toDecimalString(discount.value, decimals)
}

type Reprice = (lines: readonly EditLine[], customerId: RecordId | undefined) => readonly EditLine[]

/**
 * A saved document keeps a due day that was agreed for it alone, whoever its customer becomes. So does what the user has said of
 * its payment, without the money that stays with the former one.
 */
export function withCustomer(form: InvoiceForm, choice: CustomerChoice, repriced: Reprice): InvoiceForm {
  const party = partyOf(choice)
  const lines = party.id === form.party.id ? form.lines : repriced(form.lines, party.id)
  const due = !form.saved || isDueByTerms(form) ? agreedDue(choice, form.date) : form.due
  const his = { ...form, ...paidUnder(party, form), party, lines, due }
  return form.saved ? withPaymentType(his, his.paymentType, choice) : withUsualPayment(his)
}

/**
 * A sale that was saved as paid, and is owed after all: nothing was paid, and it falls due as a new one does. Where it gets cheaper,
 * he says that the money stays with its customer.
 */
export function withPaymentType(
  form: InvoiceForm,
  paymentType: PaymentType,
  { customer, isCheaper }: Pick<CustomerChoice, 'customer'> & { readonly isCheaper?: boolean },
): InvoiceForm {
  const { dueDate, paymentType: before } = form.saved?.invoice ?? {}
  const wasPaid = form.paymentType === 'cash' && openedAs(form) === 'cash'
  const paidText = wasPaid && paymentType === 'credit' && !isCheaper ? '0' : form.paidText
  const chosen = { ...form, paymentType, paidText, isPaidAsUsual: undefined }
  if (form.type !== 'sale' || dueDate || before !== 'cash') return chosen
  // A day that was picked is his own.
  const due = form.due.day ? form.due : agreedDue({ customer }, form.date)
  return { ...chosen, due: paymentType === 'credit' ? due : {} }
}

export function withUsualPayment(form: InvoiceForm): InvoiceForm {
  // Whoever typed an amount has said how.
  if (!form.isPaidAsUsual || form.paidText) return form
  const { invoices, payments } = getData()
  const his = documentsByCustomer(invoices).get(form.party.id ?? '')
  const sales = his?.filter(({ type }) => type === 'sale').sort(newestFirst)
  const last = sales?.find((sale) => !isPaidWithoutMoney(sale, { invoices, payments }))
  return { ...form, paymentType: last && !isPaidOnItsDay(last, payments) ? 'credit' : 'cash' }
}

/** By his credit, or by goods that he brought back: that doesn't tell how he pays. */
function isPaidWithoutMoney(
  { id, total }: InvoiceRecord,
  books: Pick<Books, 'invoices' | 'payments'>,
): boolean {
  const ofSale = paymentsByInvoice(books.payments).get(id)
  const money = moneyAmong(ofSale, books).filter(({ fromBalance }) => !fromBalance)
  return money.length === 0 && sumPayments(ofSale) >= total
}

/** What was a quote first is a cash sale by its type, though nobody has paid yet. */
function isPaidOnItsDay({ id, paymentType, date, total }: InvoiceRecord, payments: Rows<Payment>): boolean {
  const ofItsDay = paymentsByInvoice(payments)
    .get(id)
    ?.filter((payment) => payment.date <= date)
  return paymentType === 'cash' && sumPayments(ofItsDay) >= total
}

function paidUnder(party: Party, form: InvoiceForm): Partial<InvoiceForm> {
  const { saved, decimals, paymentType } = form
  const [before, paid] = [paidBefore(form), paidBefore({ saved, party })]
  if (!saved || before === undefined || paid === undefined || paid === before) return {}
  // What he has typed beyond the money that stays with the other is still paid on this one.
  const typed = Math.max(0, typedPaid(form) + paid - before)
  if (isPaidTyped(form)) return { paidText: toDecimalString(typed, decimals) }
  const opened = paidAs(paid, saved, decimals)
  const isChosen = paymentType !== paidAs(before, saved, decimals).paymentType
  return isChosen ? { ...opened, paymentType } : opened
}

function partyOf({ name, customer }: CustomerChoice): Party {
  return { id: customer?.id, name, phone: customer?.phone }
}

function agreedDue({ customer }: Pick<CustomerChoice, 'customer'>, date: IsoDay): Due {
  return dueOn(dueByTerms(customer, date), date)
}

function isDueByTerms({ party, due, date }: InvoiceForm): boolean {
  return dueDayOf(due, date) === dueByTerms(storedRow('customers', party.id ?? ''), date)
}

function dueOn(day: IsoDay | undefined, date: IsoDay): Due {
  const preset = DUE_PRESETS.find((days) => addDays(date, days) === day)
  return preset ? { preset } : { day }
}

export function dueDayOf({ preset, day }: Due, date: IsoDay): IsoDay | undefined {
  return preset ? addDays(date, preset) : day
}

/** Whether a form that was stored holds all that the editor reads. An older version may have written less. */
export function isWholeForm(stored: object): stored is InvoiceForm {
  const written = new Map(Object.entries(stored))
  return Object.entries(newForm({ today: isoDay() }, DEFAULT_SETTINGS)).every(
    ([name, value]) => value === undefined || typeof written.get(name) === typeof value,
  )
}

/** A sale that is finished on a later day is of that day, unless it was given another one. None begins overdue. */
export function movedToToday(form: InvoiceForm, writtenOn: IsoDay, today: IsoDay): InvoiceForm {
  if (form.saved || form.date !== writtenOn) return form
  const { day } = form.due
  return { ...form, date: today, due: day && day < today ? { day: today } : form.due }
}

/** Deep enough to tell a list of the same lines from a list with a changed one. */
const COMPARED_DEPTH = 2

/** The credit is read from the books. A payment that was chosen and put back is as it was. */
const typedOn = ({ credit: _credit, isPaidAsUsual: _usual, ...form }: InvoiceForm) =>
  withoutAbsent({ ...form, lines: touchedLines(form.lines, blankLine()) })

/**
 * Also of a new document everything counts, from the name of the customer on. That it has moved to today by itself is
 * nothing that he typed.
 */
export function hasUnsavedWork(form: InvoiceForm, opening: InvoiceForm): boolean {
  const opened = form.date === isoDay() ? movedToToday(opening, opening.date, form.date) : opening
  return !isAlike(typedOn(form), typedOn(opened), COMPARED_DEPTH)
}

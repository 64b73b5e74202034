/** Writes the books of those who sell work, not goods: their bills, offers and monthly fees, and what they spend. */
import type { Expense } from '@/core/expenses/expense'
import type { CustomerRecord } from '@/core/parties/parties'
import { type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { type InvoiceLine, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { nextRunAfter } from '@/core/sales/rhythm'
import { computeTotals } from '@/core/sales/totals'
import { compareText } from '@/core/values/arabicText'
import { addDays, addMonths, type IsoDay, startOfMonth } from '@/core/values/days'
import { d } from './amounts'
import { at } from './stamps'
import { suggestedCategories } from './suggestedCategories'

type Author = Pick<StoredRecord, 'createdBy' | 'createdByName'>

type DocSpec = Pick<
  InvoiceRecord,
  'id' | 'date' | 'items' | 'dueDate' | 'projectId' | 'recurringId' | 'notes'
> & {
  /** May be left out where `numbered` gives all of them at the end. */
  readonly number?: number
  readonly customer: CustomerRecord
  /** Makes it an offer. */
  readonly quote?: { readonly validUntil: IsoDay; readonly accepted?: boolean }
}

type MonthlySpec = {
  readonly id: RecordId
  readonly customer: CustomerRecord
  /** From 1 to 28. */
  readonly dayOfMonth: number
  /** What the service is called. */
  readonly line: string
  readonly dinars: number
  readonly from: IsoDay
  readonly firstNumber?: number
  /** How many of the latest bills are still owed. */
  readonly unpaidLast: number
  readonly projectId?: RecordId
}

/** The bills that a monthly fee has at most: this month's and those of the six before. */
const MONTHS_BACK = 6

/** The first day of the month that lies `k` months before the day's own. */
export function monthFirst(day: IsoDay, k: number): IsoDay {
  return addMonths(startOfMonth(day), -k)
}

export function office(today: IsoDay, author: Author) {
  const invoices: InvoiceRecord[] = []
  const payments: Payment[] = []
  const expenses: Expense[] = []

  function work(name: string, dinars: number, qty = 1): InvoiceLine {
    return { name, qty, unitPrice: d(dinars), costAtSale: 0 }
  }

  function doc({ number = 0, customer, quote, ...spec }: DocSpec): InvoiceRecord {
    const { subtotal, total } = computeTotals(spec.items, NO_DISCOUNT)
    const createdAt = at(spec.date, 11)
    const invoice: InvoiceRecord = withoutAbsent({
      ...spec,
      number: String(number),
      type: quote ? 'quote' : 'sale',
      customerId: customer.id,
      customerName: customer.name,
      customerPhone: customer.phone,
      discount: NO_DISCOUNT,
      taxRate: 0,
      subtotal,
      total,
      paymentType: 'credit',
      priorBalance: 0,
      dueDate: quote ? undefined : (spec.dueDate ?? spec.date),
      validUntil: quote?.validUntil,
      quoteStatus: quote?.accepted ? 'accepted' : undefined,
      source: spec.recurringId && 'recurring',
      createdAt,
      updatedAt: createdAt,
      ...author,
    })
    invoices.push(invoice)
    return invoice
  }

  function pay({
    invoiceId,
    ...money
  }: Pick<Payment, 'invoiceId' | 'amount' | 'date' | 'method' | 'note'>): void {
    const receiptNumber = payments.length + 1
    payments.push({
      id: `pay-${invoiceId}-${receiptNumber}`,
      invoiceId,
      ...money,
      receiptNumber,
      groupId: `rg-${receiptNumber}`,
      createdAt: at(money.date, 12),
      ...author,
    })
  }

  function spend(expense: Omit<Expense, 'createdAt'>): void {
    expenses.push({ ...expense, createdAt: at(expense.date, 13), ...author })
  }

  /** A fee that is billed each month, with the bills that it has issued so far. */
  function monthly(spec: MonthlySpec): { schedule: RecurringInvoice; bills: InvoiceRecord[] } {
    const { id, customer, dayOfMonth, line, dinars, from, firstNumber, unpaidLast, projectId } = spec
    const items = [work(line, dinars)]
    const bills = Array.from({ length: MONTHS_BACK + 1 }, (_, place) =>
      addDays(monthFirst(today, MONTHS_BACK - place), dayOfMonth - 1),
    )
      .filter((day) => day >= from && day <= today)
      .map((date, place) =>
        doc({
          id: `${id}-${date}`,
          number: firstNumber && firstNumber + place,
          date,
          dueDate: addDays(date, 10),
          customer,
          items,
          projectId,
          recurringId: id,
        }),
      )
    for (const { id: invoiceId, total: amount, date: billedOn } of bills.slice(
      0,
      Math.max(bills.length - unpaidLast, 0),
    )) {
      const later = addDays(billedOn, 4)
      pay({ invoiceId, amount, date: later > today ? billedOn : later, method: 'bank' })
    }

    const last = bills.at(-1)
    const rhythm = { cadence: 'monthly', dayOfMonth } as const
    const schedule: RecurringInvoice = withoutAbsent({
      id,
      customerId: customer.id,
      customerName: customer.name,
      customerPhone: customer.phone,
      ...rhythm,
      lines: items,
      note: line,
      active: true,
      nextRunOn: nextRunAfter(rhythm, today),
      lastRunOn: last?.date,
      lastInvoiceId: last?.id,
      createdAt: at(from, 9),
    })
    return { schedule, bills }
  }

  /** Numbers all papers from 1 on, by their days. */
  function numbered(): InvoiceRecord[] {
    return [...invoices]
      .sort((a, b) => compareText(a.date, b.date) || compareText(a.id, b.id))
      .map((invoice, place) => ({ ...invoice, number: String(place + 1) }))
  }

  /** Numbers all receipts anew, by the days on which the money came. Gives how many there are. */
  function receipts(): number {
    payments
      .map((payment, place) => ({ payment, place }))
      .sort((a, b) => compareText(a.payment.date, b.payment.date) || byStamp(a.payment, b.payment))
      .forEach(({ payment, place }, order) => {
        payments[place] = { ...payment, receiptNumber: order + 1, groupId: `rg-${order + 1}` }
      })
    return payments.length
  }

  return {
    at,
    invoices,
    payments,
    expenses,
    categories: suggestedCategories(),
    doc,
    work,
    pay,
    spend,
    monthly,
    numbered,
    receipts,
  }
}

const byStamp = (a: Payment, b: Payment) => compareText(a.createdAt ?? '', b.createdAt ?? '')

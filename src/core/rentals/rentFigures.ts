/** What rent was billed, collected and is late, and what a property earns. */
import type { Books } from '@/core/books'
import { type PartyEntry, withTakenBack } from '@/core/parties/partyEntry'
import { documentOnAccount } from '@/core/parties/remaining'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { cameBackOf } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, paidByInvoice, paymentsByInvoice } from '@/core/sales/payment'
import { salesIssuedBy } from '@/core/sales/recurring'
import { returnsOfSale } from '@/core/sales/returns'
import { daysBetween, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, roundHalfUp, sumOf } from '@/core/values/numbers'
import type { Lease, RentalProperty } from './leases'
import { type OccupancyFigures, occupancy, unitView } from './occupancy'

export type LeaseBill = {
  readonly invoice: InvoiceRecord
  readonly paid: MoneyAmount
  /** Once what came back has been taken off it, as on the tenant's account. Never below 0. */
  readonly remaining: MoneyAmount
  /** What of it no credit of the tenant covers: he is late with no more. */
  readonly uncovered: MoneyAmount
  /** It was voided, and asks for nothing. */
  readonly isVoided: boolean
  readonly due: IsoDay
  readonly late: boolean
  readonly daysLate: number
}

export type LateRent = {
  readonly lease: Lease
  /** The late ones alone, oldest first. */
  readonly bills: readonly LeaseBill[]
  readonly owed: MoneyAmount
  readonly oldestDue: IsoDay
  readonly daysLate: number
}

export type RentMonthFigures = {
  readonly billed: MoneyAmount
  readonly collected: MoneyAmount
  readonly open: MoneyAmount
  readonly bills: number
}

export type PropertyFigures = {
  readonly income: MoneyAmount
  readonly rentBilled: MoneyAmount
  readonly keptFromDeposits: MoneyAmount
  readonly collected: MoneyAmount
  /** Of all its bills, whatever their day. */
  readonly outstanding: MoneyAmount
  readonly expenses: MoneyAmount
  readonly net: MoneyAmount
  /** The net carried over a whole year, in percent of the property's value, where it has one. */
  readonly yieldPct?: number
  readonly occupancy: OccupancyFigures
}

type RentalBooks = Pick<Books, 'units' | 'leases' | 'invoices' | 'payments' | 'expenses' | 'entries'>

/** Oldest first. */
export function leaseBills(
  lease: Pick<Lease, 'id'>,
  invoices: Rows<InvoiceRecord>,
  payments: Rows<Payment>,
  entries: Rows<PartyEntry>,
  day: IsoDay,
): LeaseBill[] {
  const paidSums = paidByInvoice(payments)
  return salesIssuedBy(lease.id, invoices).map((invoice) => {
    const paid = paidSums.get(invoice.id) ?? 0
    const isVoided = invoice.total > 0 && askedBy(invoice, invoices) === 0
    // Nearly every bill is paid.
    const { due: remaining, uncovered } =
      paid < invoice.total
        ? documentOnAccount(invoice, { invoices, payments, entries }, day)
        : { due: 0, uncovered: 0 }
    const due = invoice.dueDate || invoice.date
    const late = uncovered > 0 && due < day
    const daysLate = late ? daysBetween(due, day) : 0
    return { invoice, paid, remaining, uncovered, isVoided, due, late, daysLate }
  })
}

/** The total of a bill without what came back of it. */
function askedBy({ id, total }: InvoiceRecord, invoices: Rows<InvoiceRecord>): MoneyAmount {
  return total - cameBackOf(id, invoices)
}

/** The leases with a late bill: the longest late first, then the largest debt. */
export function overdueRent(
  leases: Rows<Lease>,
  invoices: Rows<InvoiceRecord>,
  payments: Rows<Payment>,
  entries: Rows<PartyEntry>,
  day: IsoDay,
): LateRent[] {
  return (leases ?? [])
    .flatMap((lease) => {
      const bills = leaseBills(lease, invoices, payments, entries, day).filter((bill) => bill.late)
      const [oldest] = bills
      if (!oldest) return []
      const owed = sumOf(bills, (bill) => bill.uncovered)
      return { lease, bills, owed, oldestDue: oldest.due, daysLate: oldest.daysLate }
    })
    .sort((a, b) => b.daysLate - a.daysLate || b.owed - a.owed)
}

/** The bills dated in a month ("YYYY-MM"), and what was paid on them, whenever it was. */
export function rentInMonth(
  leases: Rows<Pick<Lease, 'id'>>,
  invoices: Rows<InvoiceRecord>,
  payments: Rows<Payment>,
  month: string,
): RentMonthFigures {
  const paidSums = paidByInvoice(payments)
  const bills = (leases ?? [])
    .flatMap((lease) => salesIssuedBy(lease.id, invoices))
    .filter((bill) => bill.date.startsWith(month) && askedBy(bill, invoices) > 0)
  const billed = sumOf(bills, (bill) => askedBy(bill, invoices))
  const collected = sumOf(bills, (bill) => Math.min(askedBy(bill, invoices), paidSums.get(bill.id) ?? 0))
  return { billed, collected, open: billed - collected, bills: bills.length }
}

/** The sales that charged damages against these leases' deposits. */
function damageSales(leases: readonly Lease[], invoices: Rows<InvoiceRecord>): InvoiceRecord[] {
  return leases
    .flatMap((lease) => Object.values(lease.deposits ?? {}))
    .flatMap(({ kind, invoiceId }) =>
      kind === 'kept' && invoiceId ? (byId(invoices).get(invoiceId) ?? []) : [],
    )
}

function yearlyYield(net: MoneyAmount, days: number, value: MoneyAmount | undefined): number | undefined {
  return isPositive(value) ? roundHalfUp(((net * (365 / Math.max(days, 1))) / value) * 1000) / 10 : undefined
}

/** Money counts from `from` to `to`, both included; the units are judged on `day`. */
export function propertyFigures(
  property: Pick<RentalProperty, 'id' | 'value'>,
  books: RentalBooks,
  from: IsoDay,
  to: IsoDay,
  day: IsoDay,
): PropertyFigures {
  const isOwn = (row: { readonly propertyId?: RecordId }) => row.propertyId === property.id
  const inWindow = ({ date }: { readonly date: IsoDay }) => from <= date && date <= to

  const leases = books.leases?.filter(isOwn) ?? []
  const bills = leases.flatMap((lease) =>
    leaseBills(lease, books.invoices, books.payments, books.entries, day),
  )
  const rentSales = bills.map((bill) => bill.invoice)
  // One return may take back lines of several sales.
  const refunded = [...new Set(rentSales.flatMap(({ id }) => returnsOfSale(books.invoices, id)))]
  const moved = withTakenBack(books.payments, books.entries)
  const paidIn = (documents: readonly InvoiceRecord[]) =>
    sumOf(
      documents.flatMap(({ id }) => paymentsByInvoice(moved).get(id)?.filter(inWindow) ?? []),
      ({ amount }) => amount,
    )
  const askedIn = (sales: readonly InvoiceRecord[]) =>
    sumOf(sales.filter(inWindow), (sale) => askedBy(sale, books.invoices))

  const rentBilled = askedIn(rentSales)
  const keptFromDeposits = askedIn(damageSales(leases, books.invoices))
  const expenses = sumOf(books.expenses?.filter(isOwn).filter(inWindow), (expense) => expense.amount)
  const income = rentBilled + keptFromDeposits
  const net = income - expenses
  return {
    income,
    rentBilled,
    keptFromDeposits,
    collected: paidIn(rentSales) - paidIn(refunded),
    outstanding: sumOf(bills, (bill) => bill.remaining),
    expenses,
    net,
    yieldPct: yearlyYield(net, daysBetween(from, to) + 1, property.value),
    occupancy: occupancy((books.units ?? []).filter(isOwn).map((unit) => unitView(unit, leases, day))),
  }
}

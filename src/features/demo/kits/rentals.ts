/** The demo of a landlord: flats and shops, their leases with the rents billed so far, deposits, and late rent. */
import type { Expense } from '@/core/expenses/expense'
import { ACCOUNT } from '@/core/money/chart'
import type { Cheque } from '@/core/money/cheques'
import type { MoneyTransfer } from '@/core/money/transfer'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type Lease, type RentalProperty, type RentalUnit, unitTitle } from '@/core/rentals/leases'
import {
  DEFAULT_GRACE_DAYS,
  type LeasePeriod,
  leasePeriods,
  leaseRhythm,
  leaseTermEnd,
  rentLine,
} from '@/core/rentals/rentPeriods'
import { type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { LEASE_HOLD, type RecurringInvoice } from '@/core/sales/recurring'
import { SHOP_UNIT } from '@/core/trade/words'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import type { DemoKit } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import { suggestedCategories } from '@/features/demo/toolbox/suggestedCategories'

/**
 * The tables leave out the owner and the age; unitsOn fills in both for a whole property at once.
 */
type UnitSpec = Omit<RentalUnit, 'propertyId' | 'createdAt'>

type LeaseSpec = {
  /**
   * The stem of three ids: s1 stands for unit un-s1, tenant t-s1 and lease ls-s1. A new key needs
   * a row among the units and in tenantsOn, because leaseBooks looks both up.
   */
  readonly key: string
  /** How many days ago it began. */
  readonly ago: number
  readonly months: number
  /**
   * Dinars for one month, not for one bill: 1600 with every 3 is billed as 4800.
   */
  readonly rent: number
  /**
   * Months covered by one bill, so 1 bills monthly and 12 once for the year.
   */
  readonly every: Lease['every']
  readonly deposit?: number
  readonly increasePct?: number
  /** How many of the latest rents are still owed. */
  readonly unpaid?: number
}

/** A lease with all that it has written so far. */
type LeaseBooks = {
  readonly lease: Lease
  readonly invoices: readonly InvoiceRecord[]
  readonly payments: readonly Payment[]
  readonly transfers: readonly MoneyTransfer[]
  /**
   * The first period that starts after today, or null once the whole term has been billed.
   */
  readonly next: LeasePeriod | null
  readonly schedule: RecurringInvoice
}

/**
 * Bills count up from here, and nextNumber in the settings carries on after the last one.
 */
const FIRST_NUMBER = 3001

/**
 * Shared by the property rows, their units and the expenses, so the three stay joined.
 */
const SABRI = 'pr-sabri'
const FWIHAT = 'pr-fwihat'

const BANK = 'مصرف المدينة'

// biome-ignore format: one flat to a line
const FLATS: readonly UnitSpec[] = [
  { id: 'un-s1', name: 'شقة 1', kind: 'flat', floor: 'الأول', area: 120, rent: d(1500) },
  { id: 'un-s2', name: 'شقة 2', kind: 'flat', floor: 'الأول', area: 120, rent: d(1500) },
  { id: 'un-s3', name: 'شقة 3', kind: 'flat', floor: 'الثاني', area: 120, rent: d(1800), furnished: true },
  { id: 'un-s4', name: 'شقة 4', kind: 'flat', floor: 'الثاني', area: 120, rent: d(1500) },
  { id: 'un-s5', name: 'شقة 5', kind: 'flat', floor: 'الثالث', area: 120, rent: d(1500) },
  { id: 'un-s6', name: 'شقة 6', kind: 'flat', floor: 'الثالث', area: 120, rent: d(1500), maintenance: true },
]

/**
 * un-f2 and un-f4 have no row in LEASES, so they stand vacant in the demo.
 */
const BUSINESS_UNITS: readonly UnitSpec[] = [
  { id: 'un-f1', name: `${SHOP_UNIT} 1`, kind: 'shop', area: 60, rent: d(3000) },
  { id: 'un-f2', name: `${SHOP_UNIT} 2`, kind: 'shop', area: 60, rent: d(3000) },
  { id: 'un-f3', name: 'مخزن 1', kind: 'warehouse', area: 200, rent: d(800) },
  { id: 'un-f4', name: 'مكتب 1', kind: 'office', floor: 'الأول', area: 45, rent: d(1200) },
]

/**
 * Each row shows another state: s1 is paid up, s2 owes its last two rents, s4 is in the last
 * quarter of its term, f1 pays by the half year, and f3 owes its single yearly bill. The ago
 * values repeat those in tenantsOn, so a tenant's record dates from the first day of the lease;
 * change them together. A rent may differ from the unit's own: s2 pays 1400 for a flat listed at
 * 1500.
 */
const LEASES: readonly LeaseSpec[] = [
  { key: 's1', ago: 200, months: 12, rent: 1500, every: 1, deposit: 3000 },
  { key: 's2', ago: 100, months: 12, rent: 1400, every: 1, deposit: 2800, unpaid: 2 },
  { key: 's4', ago: 330, months: 12, rent: 1600, every: 3, increasePct: 5 },
  { key: 'f1', ago: 60, months: 24, rent: 3000, every: 6, deposit: 6000 },
  { key: 'f3', ago: 25, months: 12, rent: 800, every: 12, unpaid: 1 },
]

/** Has agreed on a deposit, but never brought it. */
const WITHOUT_DEPOSIT = 'ls-s2'

/**
 * Reads today once and passes it to the helpers that date their rows, so that a run across
 * midnight can't mix two days. Books are worked out lease by lease and merged afterwards, because
 * invoice and receipt numbers run across all leases.
 */
export const rentalsDemo: DemoKit = (base) => {
  const today = isoDay()
  const properties = propertiesOn(today)
  const units = unitsOn(today)
  const customers = tenantsOn(today)
  const books = LEASES.map((spec) => leaseBooks(spec, { today, properties, units, customers }))
  // flatMap makes a new array, so the sorts below leave the books themselves in their order.
  const ofAll = <Row>(rowsOf: (each: LeaseBooks) => readonly Row[]) => books.flatMap(rowsOf)
  // Of the leases, ls-f1 is the one with cheques. Here cleared is its first payment rewritten as a
  // cheque payment, still under the same id.
  const { cheques, cleared } = companyCheques(books.find(({ lease }) => lease.id === 'ls-f1'))

  // Sorted before numbering, so numbers rise with the dates. The first bill of s4, from 330 days
  // ago, is the oldest and gets 3001.
  const invoices = ofAll((each) => each.invoices)
    .sort(byDay)
    .map((invoice, place) => ({ ...invoice, number: String(FIRST_NUMBER + place) }))
  // Receipts are numbered by date as well. The cheque version replaces the cash one where the ids
  // match; elsewhere the spread receives false or undefined and adds nothing. It stands before the
  // receipt number, group and office fields, which therefore hold for both versions.
  const payments = ofAll((each) => each.payments)
    .sort(byDay)
    .map((payment, place) => ({
      ...payment,
      ...(payment.id === cleared?.id && cleared),
      receiptNumber: place + 1,
      groupId: `rg-${place + 1}`,
      ...OFFICE,
    }))

  // The counters for bills and receipts come from the finished lists: 20 bills would take 3001 to
  // 3020 and leave 3021 as the next number. The other counters start at 1, as this demo writes no
  // such papers.
  return {
    settings: {
      ...base.settings,
      businessType: 'rentals',
      merchantName: 'عقارات الصابري',
      merchantPhone: '0910000400',
      merchantCity: 'بنغازي',
      merchantAddress: 'شارع جمال عبد الناصر، بنغازي',
      nextNumber: FIRST_NUMBER + invoices.length,
      nextReceiptNumber: payments.length + 1,
      nextPayoutNumber: 1,
      nextClosingNumber: 1,
      nextPurchaseNumber: 1,
      nextEntryNumber: 1,
    },
    properties,
    units,
    customers,
    suppliers: [maintenanceOn(today)],
    leases: books.map(({ lease }) => lease),
    invoices,
    payments,
    transfers: ofAll((each) => each.transfers),
    recurring: books.map(({ schedule }) => schedule),
    cheques,
    categories: suggestedCategories(),
    expenses: expensesOn(today),
  }
}

type Dated = { readonly id: RecordId; readonly date: IsoDay }

/**
 * The id settles ties between bills of the same day, so the numbering doesn't hang on the order of
 * LEASES.
 */
const byDay = (a: Dated, b: Dated) => compareText(a.date, b.date) || compareText(a.id, b.id)

/**
 * Both properties are older than the oldest lease, which began 330 days ago. Their units take the
 * same ages in unitsOn.
 */
function propertiesOn(today: IsoDay): RentalProperty[] {
  return [
    {
      id: SABRI,
      name: 'عمارة الصابري',
      kind: 'building',
      address: 'الصابري، بنغازي',
      value: d(1_200_000),
      createdAt: at(addDays(today, -400)),
    },
    {
      id: FWIHAT,
      name: 'مجمع الفويهات التجاري',
      kind: 'complex',
      address: 'الفويهات، بنغازي',
      value: d(900_000),
      createdAt: at(addDays(today, -380)),
    },
  ]
}

function unitsOn(today: IsoDay): RentalUnit[] {
  const ofHouse = (propertyId: RecordId, units: readonly UnitSpec[], ago: number) =>
    units.map((unit) => ({ ...unit, propertyId, createdAt: at(addDays(today, -ago)) }))
  return [...ofHouse(SABRI, FLATS, 400), ...ofHouse(FWIHAT, BUSINESS_UNITS, 380)]
}

function tenantsOn(today: IsoDay): CustomerRecord[] {
  const row = (id: RecordId, name: string, phone: string, ago: number) => {
    return { id, name, phone, createdAt: at(addDays(today, -ago)) }
  }
  return [
    row('t-s1', 'عادل العبيدي', '0920000401', 200),
    row('t-s2', 'خديجة البرعصي', '0940000402', 100),
    row('t-s4', 'ناصر المغربي', '0910000403', 330),
    row('t-f1', 'شركة الجسر للاتصالات', '0910000404', 60),
    row('t-f3', 'مراد الفاخري', '0920000405', 25),
  ]
}

/**
 * expensesOn points at this row by its id, s-fix, for the two repairs.
 */
function maintenanceOn(today: IsoDay): SupplierRecord {
  const createdAt = at(addDays(today, -90))
  return { id: 's-fix', name: 'ورشة الإتقان للصيانة', phone: '0910000410', city: 'بنغازي', createdAt }
}

type Rented = {
  readonly today: IsoDay
  readonly properties: readonly RentalProperty[]
  readonly units: readonly RentalUnit[]
  readonly customers: readonly CustomerRecord[]
}

/**
 * Turns one row of LEASES into everything the lease has written up to today. The lease comes
 * first, its periods are planned from it, and bills, payments and the schedule follow from those
 * periods.
 */
function leaseBooks(spec: LeaseSpec, { today, properties, units, customers }: Rented): LeaseBooks {
  const unit = rowIn(units, `un-${spec.key}`)
  const title = unitTitle(unit, rowIn(properties, unit.propertyId))
  const { lease, transfers } = leaseOf(spec, unit, rowIn(customers, `t-${spec.key}`), title, today)
  const planned = leasePeriods(lease)
  // A period is billed from its very first day, so one that starts today counts. Days in ISO form
  // compare as text in the order of the calendar.
  const periods = planned.filter(({ start }) => start <= today)
  const invoices = periods.map((period) => rentInvoice(lease, period, title))
  // The owed bills are cut off the end. A lease like s2, begun 100 days ago and billed monthly,
  // has 4 bills, so slice(0, 2) pays the first two. Keep unpaid within the number of bills so far,
  // because slice counts a negative end from the back.
  const payments = invoices.slice(0, invoices.length - (spec.unpaid ?? 0)).map((invoice) => {
    return rentPayment(invoice, today)
  })
  // The billed periods are the front part of the plan, so their count is the index of the one that
  // follows. For s4 all 4 quarters have begun, planned[4] is undefined, and next becomes null.
  const next = planned[periods.length] ?? null
  return { lease, invoices, payments, transfers, next, schedule: scheduleOf(lease, next, title) }
}

function leaseOf(
  spec: LeaseSpec,
  unit: RentalUnit,
  tenant: CustomerRecord,
  title: string,
  today: IsoDay,
): Pick<LeaseBooks, 'lease' | 'transfers'> {
  const { key, months, every, increasePct } = spec
  const id = `ls-${key}`
  const startOn = addDays(today, -spec.ago)
  const createdAt = at(startOn, 9)
  // Stays undefined where no deposit was agreed, which the test below relies on.
  const deposit = spec.deposit && d(spec.deposit)
  // The lease s2 still records the agreed amount, but gets neither an entry in deposits nor a
  // transfer.
  const isDeposited = deposit !== undefined && id !== WITHOUT_DEPOSIT
  // Written both in the lease's deposit entry and on the transfer itself, so one can be found from
  // the other.
  const transferId = `rt-${id}`
  const lease: Lease = withoutAbsent({
    id,
    unitId: unit.id,
    propertyId: unit.propertyId,
    customerId: tenant.id,
    customerName: tenant.name,
    customerPhone: tenant.phone,
    startOn,
    endOn: leaseTermEnd(startOn, months),
    rent: d(spec.rent),
    every,
    graceDays: DEFAULT_GRACE_DAYS,
    increasePct,
    rentFrom: startOn,
    firstBillOn: startOn,
    deposit,
    deposits: isDeposited
      ? { [`dm-${id}`]: { kind: 'in', amount: deposit, date: startOn, transferId } }
      : undefined,
    createdAt,
  })
  if (!isDeposited) return { lease, transfers: [] }
  // A deposit moves between two accounts and is no invoice, so it stays out of the rents and their
  // totals.
  const money = { from: ACCOUNT.leaseDeposits, to: ACCOUNT.cash, amount: deposit }
  const note = `استلام التأمين: ${tenant.name}، ${title}`
  return { lease, transfers: [{ id: transferId, date: startOn, ...money, note, createdAt }] }
}

const leaseNote = (title: string) => `عقد إيجار ${title}`

/** Its number is given later, when the rents of all leases stand in the order of time. */
function rentInvoice(lease: Lease, period: LeasePeriod, title: string): InvoiceRecord {
  // The amount is that of the whole period, as planned by leasePeriods, so it isn't multiplied
  // again here.
  const { start: date, amount } = period
  const createdAt = at(date, 8)
  // The period index keeps the id unique within a lease, and rentPayment builds its own id on top
  // of it. recurringId equals the id that scheduleOf gives the schedule, which is how a bill finds
  // its lease.
  return withoutAbsent({
    id: `ri-${lease.id}-${period.index}`,
    number: '',
    type: 'sale',
    date,
    dueDate: addDays(date, DEFAULT_GRACE_DAYS),
    customerId: lease.customerId,
    customerName: lease.customerName,
    customerPhone: lease.customerPhone,
    items: [rentLine(period, title)],
    discount: NO_DISCOUNT,
    subtotal: amount,
    total: amount,
    paymentType: 'credit',
    priorBalance: 0,
    notes: leaseNote(title),
    recurringId: lease.id,
    source: 'recurring',
    createdAt,
    updatedAt: createdAt,
  })
}

function rentPayment({ id, date: billedOn, total }: InvoiceRecord, today: IsoDay): Payment {
  const later = addDays(billedOn, 2)
  // Rent is paid two days after the bill, but a payment can't lie in the future. A bill from
  // yesterday would be paid tomorrow, so it takes the day of the bill instead.
  const date = later > today ? billedOn : later
  return { id: `rp-${id}`, invoiceId: id, amount: total, date, method: 'cash', createdAt: at(date, 11) }
}

function scheduleOf(lease: Lease, next: LeasePeriod | null, title: string): RecurringInvoice {
  // With no period left, the schedule is inactive and has no lines, but it still needs a day, so
  // the end of the lease stands in. That is the case of s4.
  const nextRunOn = next?.start ?? lease.endOn
  return withoutAbsent({
    id: lease.id,
    customerId: lease.customerId,
    customerName: lease.customerName,
    customerPhone: lease.customerPhone,
    ...leaseRhythm(lease),
    lines: next ? [rentLine(next, title)] : [],
    note: leaseNote(title),
    active: next !== null,
    nextRunOn,
    claimedOn: nextRunOn,
    claimedBy: LEASE_HOLD,
    createdAt: at(lease.startOn, 9),
  })
}

type CompanyCheques = { readonly cheques: readonly Cheque[]; readonly cleared?: Payment }

/** The company paid its first rent by cheque, and left one for the next. */
function companyCheques(books: LeaseBooks | undefined): CompanyCheques {
  // Without that lease there are no cheques, and cleared is absent, so the payments stay as they
  // are.
  if (!books) return { cheques: [] }
  const { lease, next } = books
  const [invoice] = books.invoices
  // The cleared cheque needs a paid bill. Were the first bill still owed, there would be no
  // payment and just the second cheque.
  const payment = books.payments.find(({ invoiceId }) => invoiceId === invoice?.id)
  const company = {
    kind: 'received',
    bank: BANK,
    partyType: 'customer',
    partyId: lease.customerId,
    partyName: lease.customerName,
    ...OFFICE,
  } as const
  const cheques: Cheque[] = []
  // The cheque is dated with the bill and falls due on the day of the payment, two days later for
  // f1. paymentId links it to the payment that is rewritten at the end.
  if (invoice && payment) {
    cheques.push({
      id: 'ch-f1-1',
      number: '0052190',
      amount: invoice.total,
      date: invoice.date,
      dueDate: payment.date,
      status: 'cleared',
      clearedAt: at(payment.date, 12),
      paymentId: payment.id,
      memo: 'إيجار ستة أشهر',
      createdAt: at(invoice.date, 9),
      ...company,
    })
  }
  // Held since the lease began and due when the next period starts. For f1 that is 6 months at
  // 3000 dinars, so 18000 dinars.
  if (next) {
    cheques.push({
      id: 'ch-f1-2',
      number: '0052191',
      amount: next.amount,
      date: lease.startOn,
      dueDate: next.start,
      status: 'pending',
      memo: 'إيجار الأشهر الستة القادمة',
      createdAt: at(lease.startOn, 9),
      ...company,
    })
  }
  // The note repeats the number of the first cheque above; change both together. The id is kept,
  // since rentalsDemo swaps the payment in by it.
  return { cheques, cleared: payment && { ...payment, method: 'cheque', note: 'صك رقم 0052190' } }
}

function expensesOn(today: IsoDay): Expense[] {
  // Amounts are given in dinars and ago in days before today. The callers supply the id, the
  // category and what the money was for.
  const spent = (ago: number, amount: number, fields: Omit<Expense, 'date' | 'amount' | 'method'>) => {
    const date = addDays(today, -ago)
    return { date, amount: d(amount), method: 'cash', ...fields, createdAt: at(date, 13), ...OFFICE }
  }
  // Both repairs went to the same workshop, so they share its supplier id and category.
  const byWorkshop = { categoryId: 'x-fixs', paidToSupplierId: 's-fix' }
  const guard = { categoryId: 'x-wage', note: 'أجرة الحارس', propertyId: SABRI }
  return [
    spent(9, 850, {
      id: 'x-leak',
      note: 'إصلاح تسرب المياه',
      propertyId: SABRI,
      unitId: 'un-s6',
      ...byWorkshop,
    }),
    spent(35, 600, { id: 'x-guard-1', ...guard }),
    spent(5, 600, { id: 'x-guard-2', ...guard }),
    spent(14, 240, {
      id: 'x-stairs',
      categoryId: 'x-powr',
      note: 'كهرباء الدرج والمصعد',
      propertyId: SABRI,
    }),
    spent(21, 400, {
      id: 'x-gate',
      note: 'صيانة بوابة المخزن',
      propertyId: FWIHAT,
      unitId: 'un-f3',
      ...byWorkshop,
    }),
  ]
}

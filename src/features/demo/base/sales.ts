/** What the shop of the base ledger sold, and what it was paid. */
import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import { firstPaymentId, type Payment } from '@/core/sales/payment'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { computeTotals } from '@/core/sales/totals'
import { addDays, addMonths, startOfMonth } from '@/core/values/days'
import { d } from '@/features/demo/toolbox/amounts'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import { ago } from './calendar'
import { goodsOf } from './goods'

type Sale = {
  readonly number: number
  readonly ago: number
  readonly hour?: number
  readonly customerId?: RecordId
  readonly goods: readonly (readonly [productId: RecordId, qty: number])[]
  /** In dinars; absent when all of it was paid. */
  readonly paid?: number
  readonly method?: string
  readonly projectId?: RecordId
  readonly notes?: string
  readonly discount?: number
}

// biome-ignore format: one sale to a line
const SALES: readonly Sale[] = [
  { number: 1026, ago: 54, customerId: 'c-1', goods: [['p-cement', 150], ['p-tiles', 120]], method: 'bank' },
  { number: 1027, ago: 53, hour: 17, goods: [['p-wardrobe', 1]] },
  { number: 1028, ago: 51, customerId: 'c-2', goods: [['p-sofa', 1], ['p-dining', 1]], paid: 4000 },
  { number: 1029, ago: 48, hour: 18, goods: [['p-paint', 6], ['p-cable', 3]] },
  { number: 1030, ago: 46, customerId: 'c-3', goods: [['p-bed', 2], ['p-wardrobe', 2], ['p-desk', 4], ['p-chair', 12]], paid: 10000, method: 'bank', projectId: 'pj-hotel' },
  { number: 1031, ago: 43, customerId: 'c-7', goods: [['p-dining', 1]] },
  { number: 1032, ago: 41, hour: 11, goods: [['p-chair', 2], ['p-desk', 1]], method: 'card' },
  { number: 1033, ago: 38, customerId: 'c-8', goods: [['p-cement', 200], ['p-door', 6]], paid: 3000 },
  { number: 1034, ago: 36, customerId: 'c-4', goods: [['p-sofa', 1]], discount: 200 },
  { number: 1035, ago: 33, hour: 18, goods: [['p-sink', 2], ['p-tiles', 30]] },
  { number: 1036, ago: 30, customerId: 'c-5', goods: [['p-desk', 3], ['p-chair', 6]], paid: 2000, method: 'bank' },
  { number: 1037, ago: 27, customerId: 'c-7', goods: [['p-wardrobe', 1]] },
  { number: 1038, ago: 24, hour: 12, goods: [['p-paint', 8]] },
  { number: 1039, ago: 21, customerId: 'c-1', goods: [['p-tiles', 140], ['p-door', 8], ['p-sink', 5]], paid: 5000, method: 'bank' },
  { number: 1041, ago: 17, customerId: 'c-6', goods: [['p-dining', 2]], paid: 2400 },
  { number: 1042, ago: 14, hour: 19, goods: [['p-cable', 9], ['p-paint', 4]] },
  { number: 1043, ago: 11, customerId: 'c-2', goods: [['p-bed', 1]], paid: 3000 },
  { number: 1044, ago: 8, customerId: 'c-3', goods: [['p-sofa', 2], ['p-desk', 2]], paid: 0, projectId: 'pj-hotel', notes: 'تجهيز الاستقبال' },
  { number: 1045, ago: 6, hour: 11, goods: [['p-chair', 4]], method: 'card' },
  { number: 1047, ago: 3, hour: 18, goods: [['p-cement', 40], ['p-sink', 1]] },
  { number: 1048, ago: 2, customerId: 'c-4', goods: [['p-wardrobe', 1]], paid: 1000 },
  { number: 1049, ago: 1, hour: 17, goods: [['p-paint', 5], ['p-door', 1]] },
]

/** Money that came in later, in dinars: its place in the list is the number of its receipt. */
const COLLECTED: readonly (readonly [number: number, ago: number, amount: number, method: string])[] = [
  [1028, 44, 1300, 'cash'],
  [1028, 37, 1300, 'cash'],
  [1033, 31, 2000, 'cash'],
  [1030, 29, 9000, 'bank'],
  [1036, 26, 1000, 'cash'],
  [1033, 22, 1500, 'cash'],
  [1030, 19, 4000, 'bank'],
  [1039, 15, 3000, 'bank'],
  [1036, 13, 800, 'cash'],
  [1033, 12, 1200, 'cash'],
  [1041, 10, 1200, 'cash'],
  [1039, 7, 2000, 'bank'],
  [1043, 5, 1500, 'cash'],
  [1041, 4, 600, 'cash'],
  [1043, 1, 800, 'cash'],
]

const invoiceId = (number: number) => `i-${number}`

export function invoicesFor(customers: readonly CustomerRecord[]): InvoiceRecord[] {
  const sales = SALES.map((sale) => invoiceOf(sale, customers))
  return [...sales, ...otherPapers(sales)].sort((a, b) => Number(a.number) - Number(b.number))
}

function invoiceOf(sale: Sale, customers: readonly CustomerRecord[]): InvoiceRecord {
  const { number, customerId, paid, notes, projectId } = sale
  const date = ago(sale.ago)
  const createdAt = at(date, sale.hour)
  const customer = byId(customers).get(customerId ?? '')
  const items = sale.goods.map(([productId, qty]) => ({ ...goodsOf(productId), qty }))
  const discount = { mode: 'amount', value: d(sale.discount ?? 0) } as const
  const { subtotal, total } = computeTotals(items, discount)
  return withoutAbsent({
    id: invoiceId(number),
    number: String(number),
    type: 'sale',
    customerId,
    customerName: customer?.name ?? '',
    customerPhone: customer?.phone,
    date,
    items,
    discount,
    taxRate: 0,
    subtotal,
    total,
    paymentType: paid === undefined ? 'cash' : 'credit',
    dueDate: paid === undefined ? undefined : addDays(date, customer?.paymentTermsDays ?? 30),
    notes,
    projectId,
    createdAt,
    updatedAt: createdAt,
    ...OFFICE,
  })
}

/** An offer that waits for its answer, and a chair that came back. */
function otherPapers(sales: readonly InvoiceRecord[]): InvoiceRecord[] {
  const offered = [
    { ...goodsOf('p-desk'), qty: 5 },
    { ...goodsOf('p-chair'), qty: 10 },
  ]
  const returned = [
    { ...goodsOf('p-paint'), qty: 1, restock: false, sourceId: invoiceId(1042), sourceLine: 1 },
  ]
  const [offeredOn, returnedOn] = [ago(18), ago(5)]
  const office = sales.find(({ customerId }) => customerId === 'c-5')
  const common = { taxRate: 0, discount: NO_DISCOUNT, ...OFFICE } as const
  return [
    withoutAbsent({
      ...common,
      id: invoiceId(1040),
      number: '1040',
      type: 'quote',
      customerId: office?.customerId,
      customerName: office?.customerName ?? '',
      customerPhone: office?.customerPhone,
      date: offeredOn,
      items: offered,
      ...totalsOf(offered),
      paymentType: 'credit',
      quoteStatus: 'open',
      validUntil: addDays(ago(0), 10),
      createdAt: at(offeredOn, 12),
      updatedAt: at(offeredOn, 12),
    }),
    {
      ...common,
      id: invoiceId(1046),
      number: '1046',
      type: 'return',
      customerName: '',
      date: returnedOn,
      items: returned,
      ...totalsOf(returned),
      paymentType: 'cash',
      returnOfId: invoiceId(1042),
      returnReason: 'سطل تالف',
      createdAt: at(returnedOn, 12),
      updatedAt: at(returnedOn, 12),
    },
  ]
}

function totalsOf(items: InvoiceRecord['items']) {
  const { subtotal, total } = computeTotals(items)
  return { subtotal, total }
}

export function paymentsOf(invoices: readonly InvoiceRecord[]): Payment[] {
  const atOnce = invoices.flatMap((invoice): Payment[] => {
    if (invoice.type === 'quote') return []
    const sale = SALES.find(({ number }) => invoiceId(number) === invoice.id)
    const amount = sale?.paid === undefined ? invoice.total : d(sale.paid)
    if (amount === 0) return []
    const { id, date, createdAt } = invoice
    const method = sale?.method ?? 'cash'
    return [{ id: firstPaymentId(id), invoiceId: id, amount, date, method, createdAt, ...OFFICE }]
  })
  const later = COLLECTED.map(([number, days, amount, method], place): Payment => {
    const date = ago(days)
    return {
      id: `pay-${place + 1}`,
      invoiceId: invoiceId(number),
      amount: d(amount),
      date,
      method,
      receiptNumber: place + 1,
      groupId: `rg-${place + 1}`,
      createdAt: at(date, 13),
      ...OFFICE,
    }
  })
  return [...atOnce, ...later]
}

/** What customers owed before these books began, and money that one of them left for his next order. */
export function customerEntries(): PartyEntry[] {
  const row = (fields: Omit<PartyEntry, 'party' | 'createdAt'>): PartyEntry => ({
    ...fields,
    party: 'customer',
    createdAt: at(fields.date, 9),
    ...OFFICE,
  })
  return [
    row({
      id: 'en-1',
      partyId: 'c-8',
      kind: 'opening',
      amount: d(1850),
      date: ago(57),
      note: 'رصيد من الدفتر القديم',
    }),
    row({
      id: 'en-2',
      partyId: 'c-6',
      kind: 'opening',
      amount: d(640),
      date: ago(57),
      note: 'رصيد من الدفتر القديم',
    }),
    row({
      id: 'en-3',
      groupId: 'en-3',
      partyId: 'c-7',
      kind: 'credit',
      amount: d(-500),
      date: ago(9),
      method: 'cash',
      note: 'عربون غرفة نوم',
    }),
  ]
}

export function recurringInvoices(): RecurringInvoice[] {
  return [
    {
      id: 'rec-1',
      customerId: 'c-3',
      customerName: 'فندق الواحة',
      customerPhone: '0910000103',
      lines: [{ name: 'صيانة أثاث الفندق', qty: 1, unitPrice: d(350) }],
      cadence: 'monthly',
      dayOfMonth: 1,
      active: true,
      nextRunOn: startOfMonth(addMonths(ago(0), 1)),
      createdAt: at(ago(25), 12),
      ...OFFICE,
    },
  ]
}

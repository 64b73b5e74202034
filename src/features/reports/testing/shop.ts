/** A small grocery, for the tests of all reports, and what it takes to ask it for one. */
import { aCategory, anExpense } from '@/core/money/testing/fixtures'
import type { ReportKind } from '@/core/reports/reportKinds'
import type { ReportPeriod } from '@/core/reports/reportPeriods'
import type { ReportArgs, ReportView } from '@/core/reports/reportView'
import { aCustomer, anInvoice, anInvoiceLine, aPayment, aSupplier } from '@/core/sales/testing/fixtures'
import { mergeSettings } from '@/core/settings/settings'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { isRefusal, makeKit, type Refusal, type Report, type ReportContext } from '@/features/reports/kit'
import { buildReport } from '@/features/reports/registry'
import type { StoreSnapshot } from '@/store/state/snapshot'

/**
 * The dates of the grocery are set around this day: the credit sale was due on 15 May and is five
 * days late. Moving it changes what the reports come to.
 */
export const TODAY = '2024-05-20'

/**
 * Prices and costs are for one unit. The payments below are written out by hand to match them, as
 * 20 rice at 3,000 are the 60,000 of `p1`, so a change here has to be carried through there.
 */
const rice = { productId: 'rice', name: 'أرز', unitPrice: 3_000, costAtSale: 2_000 }
/**
 * May sells 30,000 of rice and 25,000 of sugar and takes back 6,000, which leaves 49,000. The
 * goods cost 20,000 and 20,000 less 4,000, so 13,000 is earned before expenses.
 */
const sugar = { productId: 'sugar', name: 'سكر', unitPrice: 5_000, costAtSale: 4_000 }

/**
 * It bought 100 rice and 20 sugar in April on account and paid half. It sold 20 rice in April, and in May 10 rice for
 * cash and 5 sugar to سالم, who has paid 10 of 25; then 2 rice came back and were paid out.
 */
export const SHOP: StoreSnapshot = {
  settings: mergeSettings({ merchantName: 'بقالة النور', businessType: 'grocery' }),
  customers: [aCustomer({ id: 'salem', name: 'سالم' }), aCustomer({ id: 'huda', name: 'هدى' })],
  suppliers: [aSupplier({ id: 'oasis', name: 'شركة الواحة' })],
  categories: [aCategory({ id: 'rent', name: 'إيجار' }), aCategory({ id: 'power', name: 'كهرباء' })],
  catalog: [
    aProduct({ id: 'rice', name: 'أرز', stock: 72, unit: 'كيس' }),
    aProduct({ id: 'sugar', name: 'سكر', stock: 15, costPrice: 4_000, salePrice: 5_000, lowStockAt: 20 }),
    aProduct({ id: 'delivery', name: 'توصيل', stock: 0, costPrice: 0, salePrice: 10_000, trackStock: false }),
  ],
  purchases: [
    aPurchase({
      id: 'april',
      date: '2024-04-02',
      supplierId: 'oasis',
      supplierName: 'شركة الواحة',
      items: [
        aPurchaseItem({ productId: 'rice', name: 'أرز', qty: 100, unitCost: 2_000 }),
        aPurchaseItem({ productId: 'sugar', name: 'سكر', qty: 20, unitCost: 4_000 }),
      ],
      goodsTotal: 280_000,
      paid: 140_000,
    }),
  ],
  invoices: [
    anInvoice({
      id: 'april-sale',
      number: '1',
      date: '2024-04-20',
      customerId: undefined,
      customerName: '',
      paymentType: 'cash',
      items: [anInvoiceLine({ ...rice, qty: 20 })],
    }),
    anInvoice({
      id: 'cash',
      number: '2',
      date: '2024-05-03',
      customerId: undefined,
      customerName: '',
      paymentType: 'cash',
      items: [anInvoiceLine({ ...rice, qty: 10 })],
    }),
    anInvoice({
      id: 'credit',
      number: '3',
      date: '2024-05-10',
      customerId: 'salem',
      dueDate: '2024-05-15',
      items: [anInvoiceLine({ ...sugar, qty: 5 })],
    }),
    anInvoice({
      id: 'back',
      number: '4',
      type: 'return',
      date: '2024-05-15',
      customerId: undefined,
      customerName: '',
      paymentType: 'cash',
      items: [anInvoiceLine({ ...rice, qty: 2, sourceId: 'cash' })],
    }),
    anInvoice({
      id: 'quote',
      number: '5',
      type: 'quote',
      date: '2024-05-16',
      customerId: 'huda',
      customerName: 'هدى',
      items: [anInvoiceLine({ ...rice, qty: 50 })],
    }),
  ],
  payments: [
    aPayment({ id: 'p1', invoiceId: 'april-sale', amount: 60_000, date: '2024-04-20' }),
    aPayment({ id: 'p2', invoiceId: 'cash', amount: 30_000, date: '2024-05-03' }),
    aPayment({ id: 'p3', invoiceId: 'credit', amount: 10_000, date: '2024-05-12', method: 'bank' }),
    aPayment({ id: 'p4', invoiceId: 'back', amount: 6_000, date: '2024-05-15' }),
  ],
  expenses: [
    anExpense({ id: 'rent-may', categoryId: 'rent', amount: 8_000, date: '2024-05-01' }),
    anExpense({ id: 'power-april', categoryId: 'power', amount: 3_000, date: '2024-04-25' }),
  ],
  entries: [],
  stockMoves: [
    aStockMove({
      id: 'm1',
      productId: 'rice',
      qty: 100,
      date: '2024-04-02',
      reason: 'purchase',
      purchaseId: 'april',
      unitCost: 2_000,
    }),
    aStockMove({
      id: 'm2',
      productId: 'sugar',
      qty: 20,
      date: '2024-04-02',
      reason: 'purchase',
      purchaseId: 'april',
      unitCost: 4_000,
    }),
    aStockMove({
      id: 'm3',
      productId: 'rice',
      qty: -20,
      date: '2024-04-20',
      reason: 'sale',
      invoiceId: 'april-sale',
    }),
    aStockMove({
      id: 'm4',
      productId: 'rice',
      qty: -10,
      date: '2024-05-03',
      reason: 'sale',
      invoiceId: 'cash',
    }),
    aStockMove({
      id: 'm5',
      productId: 'sugar',
      qty: -5,
      date: '2024-05-10',
      reason: 'sale',
      invoiceId: 'credit',
    }),
    aStockMove({
      id: 'm6',
      productId: 'rice',
      qty: 2,
      date: '2024-05-15',
      reason: 'return',
      invoiceId: 'back',
    }),
  ],
}

/**
 * The given fields are spread last and win, even one that is given as undefined. `today` and `now`
 * are set apart: a test that moves only `today` still has its clock at 10:00 UTC on 20 May.
 */
export function aReportContext(fields: Partial<ReportContext> = {}): ReportContext {
  return {
    ledger: SHOP,
    can: capabilitiesOf('owner'),
    today: TODAY,
    now: Date.parse(`${TODAY}T10:00:00Z`),
    ...fields,
  }
}

/**
 * Lets a test write what it asks and the circumstances it asks in as one flat object. The kind is
 * left out because ask takes it on its own.
 */
type Question = Omit<ReportArgs, 'kind'> & Partial<ReportContext>

/**
 * These names of a question go to the context. A misspelt one would not compile, but a forgotten
 * one would: the field would then reach only the args, and the context would quietly keep its
 * default.
 */
const CONTEXT_FIELDS = ['ledger', 'can', 'today', 'now', 'journal', 'notebook'] as const

/** Asks the grocery, or the books given, as its owner on 20 May. */
export function ask(kind: ReportKind, question: Question = {}): Report | Refusal {
  // `in` tells a field that was left out from one given as undefined. Copying all six regardless
  // would put undefined over the defaults of aReportContext, and the report would have no books or
  // rights.
  const context = Object.fromEntries(
    CONTEXT_FIELDS.flatMap((name) => (name in question ? [[name, question[name]]] : [])),
  )
  // The kind comes last so that nothing in the question can replace it. The context fields stay
  // among the args as well as going to the context.
  return buildReport({ ...question, kind }, aReportContext(context))
}

/**
 * For tests that count on a report. A refusal is thrown with its whole content, so the test fails
 * at the cause and not later at a field that is not there.
 */
export function reportOf(kind: ReportKind, question?: Question): Report {
  const answer = ask(kind, question)
  if (isRefusal(answer)) throw new Error(`${kind} was refused: ${JSON.stringify(answer)}`)
  return answer
}

/** What a reader sees of the figures above the tables. */
export function headlineOf({ headline = [] }: ReportView): Record<string, string> {
  // Keyed by label, so of two figures with the same label the later one stays. The change beside a
  // figure is dropped, and a report without figures gives an empty record.
  return Object.fromEntries(headline.map(({ label, value }) => [label, value]))
}

/**
 * Ends on TODAY and not with the month. It is written out here and handed straight to makeKit, so
 * a kit made by aKit skips the checks of buildReport, and a period named in its args does not go
 * through resolvePeriod there.
 */
const MAY: ReportPeriod = {
  from: '2024-05-01',
  to: '2024-05-20',
  label: 'مايو 2024',
  period: 'this_month',
  asOf: false,
  versus: 'عن الشهر الماضي',
}

/** The kit of a report on May. */
export const aKit = (args = {}, ctx = {}, options = {}) =>
  makeKit('sales', { kind: 'sales', ...args }, aReportContext(ctx), MAY, options)

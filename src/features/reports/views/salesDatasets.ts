/** The tables about selling: documents, their lines, and the money that moved. */
import { methodsOrDefaults } from '@/core/money/paymentMethods'
import { isSupplierRefund } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { lineRevenues } from '@/core/reports/costCoverage'
import { type DueInvoice, dueStatus } from '@/core/sales/dues'
import { moneyAmong } from '@/core/sales/exchangedGoods'
import type { InvoiceLine } from '@/core/sales/invoice'
import { STATUS_LABEL } from '@/core/sales/paymentState'
import { profitOf, unitCostOf } from '@/core/sales/totals'
import type { BusinessSettings } from '@/core/settings/settings'
import { unitsNowIn } from '@/core/stock/recounts'
import { daysBetween, type IsoDay, type IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { link } from '@/features/reports/kit'
import { byName, dataset, idOrName, type RowContext } from './dataset'

/**
 * Quotes have no entry here because salesAndReturns drops them before a row reaches a column that
 * uses these labels.
 */
const TYPES = { sale: 'بيع', return: 'راجع' }

const TERMS = { cash: 'نقدًا', credit: 'آجل' }

export const DIRECTIONS = { in: 'داخل', out: 'خارج' }

const SIDES = { customer: 'زبون', supplier: 'مورّد' }

/**
 * Payment methods belong to the business settings, so the id-to-label map is computed from them
 * when asked for, unlike the fixed maps above.
 */
export const methodOptions = ({ paymentMethods }: BusinessSettings) =>
  Object.fromEntries(methodsOrDefaults(paymentMethods).map(({ id, label }) => [id, label]))

/**
 * A missing id gives null, which the project columns cover with their own label. An id whose
 * project can no longer be found gives the "deleted project" text, so the two cases stay apart.
 */
export const projectName = (id: RecordId | undefined, { names }: RowContext) =>
  id ? (names.project(id) ?? 'مشروع محذوف') : null

/**
 * Sums over sales and returns come out net because of this sign: a sale of 100 and a return of 30
 * add up to 70.
 */
const signOf = ({ type }: DueInvoice) => (type === 'return' ? -1 : 1)

/**
 * Quotes must go before any column runs, since signOf would count them as sales.
 */
const salesAndReturns = ({ rows }: RowContext) => rows().filter(({ type }) => type !== 'quote')

/**
 * An empty createdBy falls through to a key made from the seller's name, so documents without a
 * seller id can still be told apart by seller.
 */
const sellerKey = ({ createdBy, createdByName }: DueInvoice) => createdBy || byName(createdByName)

/** What a quote became is called a cash sale before anything has been paid on it. */
const termsOf = ({ type, paymentType, due }: DueInvoice) =>
  type === 'sale' && due > 0 ? 'credit' : paymentType

/**
 * One line of a sale or return, joined to its document. Revenue and cost already carry the sign of
 * the document, while line.qty and units do not, so a column that uses the latter has to apply
 * signOf itself.
 */
type SoldLine = {
  readonly document: DueInvoice
  readonly line: InvoiceLine
  /** How many of today's one of the line's is. */
  readonly units: number
  readonly revenue: MoneyAmount
  readonly cost: MoneyAmount
}

export const salesLines = dataset<SoldLine>({
  id: 'sales_lines',
  label: 'سطور المبيعات',
  // This table needs seeReports, while the invoices table below also opens for those who sell or
  // manage payments.
  gate: ({ seeReports }) => seeReports,
  date: 'date',
  timed: true,
  items(context) {
    // Built once from the stock moves and then asked for each line, so the moves are not prepared
    // again for every document.
    const unitsOn = unitsNowIn(context.ledger.stockMoves)
    return salesAndReturns(context).flatMap((document) => {
      // Revenues are worked out for the document as a whole and matched to its lines by position,
      // so neither list may be sorted or filtered in between. A position without a revenue counts
      // as 0.
      const revenues = lineRevenues(document, context.decimals)
      // Cost is rounded once for the whole line, and the sign is put on after the rounding. A
      // returned line therefore cancels the cost of an equal sold line exactly.
      return document.items.map((line, at) => ({
        document,
        line,
        units: unitsOn(document, line),
        revenue: signOf(document) * (revenues[at] ?? 0),
        cost: signOf(document) * roundHalfUp(unitCostOf(line) * line.qty),
      }))
    })
  },
  at: ({ document }) => document.createdAt,
  columns: [
    { id: 'date', label: 'التاريخ', type: 'date', value: ({ document }) => document.date },
    {
      id: 'invoice',
      label: 'الفاتورة',
      type: 'text',
      link: link.invoice,
      value: ({ document }) => document.number,
      key: ({ document }) => document.id,
    },
    { id: 'type', label: 'النوع', type: 'text', options: TYPES, value: ({ document }) => document.type },
    {
      id: 'customer',
      label: 'الزبون',
      type: 'text',
      entity: 'customer',
      none: 'بدون اسم',
      link: link.customer,
      // The name as written on the document, not looked up, so it stays what it was at the time of
      // sale.
      value: ({ document }) => cleanText(document.customerName),
      key: ({ document }) => idOrName(document.customerId, document.customerName),
    },
    {
      id: 'product',
      label: 'الصنف',
      type: 'text',
      entity: 'product',
      link: link.product,
      value: ({ line }) => cleanText(line.name),
      key: ({ line }) => idOrName(line.productId, line.name),
    },
    {
      id: 'category',
      label: 'التصنيف',
      type: 'text',
      none: 'بدون تصنيف',
      // The line holds no category, so it is read through the product as it is now. Moving a
      // product to another category moves its past sales with it, and a line whose product is not
      // found has no category id.
      value: ({ line }, { names }) => names.category(names.product(line.productId)?.categoryId),
      key: ({ line }, { names }) => names.product(line.productId)?.categoryId,
    },
    {
      id: 'qty',
      label: 'الكمية',
      type: 'number',
      // Counted in today's units: a return of 2 boxes, where a box is 12 of today's units, gives
      // -1 * 2 * 12 = -24.
      value: ({ document, line, units }) => signOf(document) * line.qty * units,
    },
    {
      id: 'unit_price',
      label: 'سعر الوحدة',
      type: 'money',
      // Divided by the same factor that multiplies the quantity, so price times quantity holds: a
      // box at 24 with 12 units gives 2 each. It has no sign, and the quotient is not rounded.
      value: ({ line, units }) => line.unitPrice / units,
    },
    { id: 'line_total', label: 'القيمة', type: 'money', value: ({ revenue }) => revenue },
    { id: 'cost', label: 'التكلفة', type: 'money', cost: true, value: ({ cost }) => cost },
    {
      id: 'profit',
      label: 'الربح',
      type: 'money',
      cost: true,
      // Both parts are signed already, so signOf must not be applied again. A sale of 100 that
      // cost 60 gives 40, and its full return gives -100 - (-60) = -40.
      value: ({ revenue, cost }) => revenue - cost,
    },
    {
      id: 'seller',
      label: 'البائع',
      type: 'text',
      none: 'غير معروف',
      value: ({ document }) => cleanText(document.createdByName),
      key: ({ document }) => sellerKey(document),
    },
    {
      id: 'payment',
      label: 'طريقة البيع',
      type: 'text',
      options: TERMS,
      value: ({ document }) => termsOf(document),
    },
    {
      id: 'project',
      label: 'المشروع',
      type: 'text',
      none: 'بدون مشروع',
      link: link.project,
      value: ({ document }, context) => projectName(document.projectId, context),
      key: ({ document }) => document.projectId,
    },
  ],
})

/**
 * One row per sale or return, from the same documents that sales_lines opens up into lines.
 * Amounts of a document belong here, because on the lines they would repeat once per line.
 */
export const invoices = dataset<DueInvoice>({
  id: 'invoices',
  label: 'الفواتير',
  gate: ({ sell, managePayments, seeReports }) => sell || managePayments || seeReports,
  date: 'date',
  timed: true,
  items: salesAndReturns,
  at: ({ createdAt }) => createdAt,
  columns: [
    { id: 'date', label: 'التاريخ', type: 'date', value: ({ date }) => date },
    {
      id: 'number',
      label: 'الرقم',
      type: 'text',
      link: link.invoice,
      value: ({ number }) => number,
      key: ({ id }) => id,
    },
    { id: 'type', label: 'النوع', type: 'text', options: TYPES, value: ({ type }) => type },
    {
      id: 'customer',
      label: 'الزبون',
      type: 'text',
      entity: 'customer',
      none: 'بدون اسم',
      link: link.customer,
      value: ({ customerName }) => cleanText(customerName),
      key: ({ customerId, customerName }) => idOrName(customerId, customerName),
    },
    {
      id: 'total',
      label: 'الإجمالي',
      type: 'money',
      // Total, paid and due all take the sign here, since the stored document is left as it is and
      // a row is the document itself.
      value: (document) => signOf(document) * document.total,
    },
    { id: 'paid', label: 'المدفوع', type: 'money', value: (document) => signOf(document) * document.paid },
    { id: 'due', label: 'الباقي', type: 'money', value: (document) => signOf(document) * document.due },
    { id: 'status', label: 'الحالة', type: 'text', options: STATUS_LABEL, value: dueStatus },
    {
      id: 'seller',
      label: 'البائع',
      type: 'text',
      none: 'غير معروف',
      value: ({ createdByName }) => cleanText(createdByName),
      key: sellerKey,
    },
    {
      id: 'payment',
      label: 'طريقة البيع',
      type: 'text',
      options: TERMS,
      value: termsOf,
    },
    {
      id: 'project',
      label: 'المشروع',
      type: 'text',
      none: 'بدون مشروع',
      link: link.project,
      value: ({ projectId }, context) => projectName(projectId, context),
      key: ({ projectId }) => projectId,
    },
    {
      id: 'days_overdue',
      label: 'أيام التأخير',
      type: 'number',
      // Null for a document that is not overdue or has no due date, so "not late" is not mixed up
      // with a count of days.
      value: ({ overdue, dueDate }, { today }) => (overdue && dueDate ? daysBetween(dueDate, today) : null),
    },
    {
      id: 'profit',
      label: 'الربح',
      type: 'money',
      cost: true,
      // Profit is computed for the document as a whole and signed afterwards, so a return takes
      // away what its sale brought.
      value: (document, { decimals }) => signOf(document) * profitOf(document, decimals),
    },
  ],
})

/**
 * The common shape of four sources of money. Direction lives in isIn and is not put into the sign
 * of amount, so a plain sum of amounts adds incoming and outgoing money together; split or filter
 * by direction to tell them apart.
 */
type Movement = {
  readonly date: IsoDay
  readonly createdAt?: IsoTime
  readonly isIn: boolean
  readonly party: string | undefined
  readonly kind: keyof typeof SIDES
  readonly partyId: RecordId | undefined
  readonly amount: MoneyAmount
  readonly method: string | undefined
  readonly receipt?: number | string
}

/**
 * There is no timed flag although createdAt is passed on, as a movement may lack it. Grouping this
 * table by hour is therefore refused.
 */
export const payments = dataset<Movement>({
  id: 'payments',
  label: 'المقبوضات والمدفوعات',
  gate: ({ managePayments, seeReports }) => managePayments || seeReports,
  date: 'date',
  // Rows come source by source, not in order of date. The two supplier sources return nothing to
  // roles that may not see them, so the same table can be shorter for one person than for another.
  items: (context) => [
    ...paidOnDocuments(context),
    ...paidOnAccounts(context),
    ...paidToSuppliers(context),
    ...paidWithPurchases(context),
  ],
  at: ({ createdAt }) => createdAt,
  columns: [
    { id: 'date', label: 'التاريخ', type: 'date', value: ({ date }) => date },
    {
      id: 'direction',
      label: 'الاتجاه',
      type: 'text',
      options: DIRECTIONS,
      value: ({ isIn }) => (isIn ? 'in' : 'out'),
    },
    {
      id: 'party',
      label: 'الطرف',
      type: 'text',
      none: 'بدون اسم',
      value: ({ party }) => party,
      // The prefix keeps a customer and a supplier with the same id apart: id 7 becomes "c:7" or
      // "s:7". Without a partyId there is no key at all.
      key: ({ kind, partyId }) => partyId && `${kind === 'customer' ? 'c' : 's'}:${partyId}`,
    },
    { id: 'party_kind', label: 'نوع الطرف', type: 'text', options: SIDES, value: ({ kind }) => kind },
    { id: 'amount', label: 'المبلغ', type: 'money', value: ({ amount }) => amount },
    {
      id: 'method',
      label: 'طريقة الدفع',
      type: 'text',
      options: methodOptions,
      // An empty method counts as none, just like a missing one.
      value: ({ method }) => method || null,
    },
    {
      id: 'receipt',
      label: 'رقم الإيصال',
      type: 'text',
      // The test is for undefined, not for falsy, so a receipt numbered 0 would still be shown.
      value: ({ receipt }) => (receipt === undefined ? null : String(receipt)),
    },
  ],
})

/** Money given back on a return went out. What was paid from credit moved nothing. */
function paidOnDocuments({ ledger, rows }: RowContext): Movement[] {
  // Indexed by id so that each payment finds its document without a search through the rows.
  const documents = new Map(rows().map((document) => [document.id, document]))
  return moneyAmong(ledger.payments, ledger).flatMap((payment) => {
    const document = documents.get(payment.invoiceId)
    // A payment is left out when its document is not among the rows, so no movement appears
    // without a known direction and customer.
    if (!document || document.type === 'quote' || payment.fromBalance) return []
    const isIn = document.type !== 'return'
    return {
      date: payment.date,
      createdAt: payment.createdAt,
      isIn,
      party: cleanText(document.customerName),
      kind: 'customer' as const,
      partyId: document.customerId,
      amount: payment.amount,
      method: payment.method,
      receipt: isIn ? payment.receiptNumber : payment.payoutNumber,
    }
  })
}

/**
 * Customer credit entries, where the sign tells the direction: -50 is 50 received, with the
 * receipt number, and 50 is 50 handed out, with the payout number. A positive entry with a batchId
 * is skipped, and so is an amount of 0.
 */
function paidOnAccounts({ ledger, names }: RowContext): Movement[] {
  return (ledger.entries ?? NO_ROWS)
    .filter(
      ({ party, kind, amount, batchId }) =>
        party === 'customer' && kind === 'credit' && (amount < 0 || (amount > 0 && !batchId)),
    )
    .map(({ date, createdAt, amount, partyId, method, receiptNumber, payoutNumber }) => ({
      date,
      createdAt,
      isIn: amount < 0,
      party: names.customer(partyId),
      kind: 'customer',
      partyId,
      amount: Math.abs(amount),
      method,
      receipt: amount < 0 ? receiptNumber : payoutNumber,
    }))
}

/** What one of them gave back came in. */
function paidToSuppliers({ ledger, names, can }: RowContext): Movement[] {
  // Someone with managePayments alone may open the table but gets no supplier payments or refunds
  // in it.
  if (!can.manageExpenses && !can.seeReports) return []
  // Expenses without a supplier stay out of this table.
  const paid = (ledger.expenses ?? NO_ROWS).filter(({ supplierId }) => supplierId)
  // Refunds are turned into the shape of an expense with the sign flipped, so one mapping serves
  // both lists: an entry of 50 becomes -50, which then reads as 50 coming in.
  const givenBack = (ledger.entries ?? NO_ROWS)
    .filter(isSupplierRefund)
    .map((entry) => ({ ...entry, supplierId: entry.partyId, amount: -entry.amount }))
  return [...paid, ...givenBack].map(({ date, createdAt, amount, supplierId, method, payoutNumber }) => ({
    date,
    createdAt,
    isIn: amount < 0,
    party: names.supplier(supplierId),
    kind: 'supplier',
    partyId: supplierId,
    amount: Math.abs(amount),
    method,
    receipt: payoutNumber,
  }))
}

function paidWithPurchases({ ledger, names, can }: RowContext): Movement[] {
  // Both rights are needed, the same pair that opens the purchases table, since the rows reveal
  // what was paid for goods.
  if (!can.seeReports || !can.seeCost) return []
  // A purchase with nothing paid moved no money and gives no row. The others carry no receipt, so
  // that column is null for them.
  return (ledger.purchases ?? NO_ROWS)
    .filter(({ paid }) => paid > 0)
    .map(({ date, createdAt, paid, supplierId, supplierName, method }) => ({
      date,
      createdAt,
      isIn: false,
      party: names.supplier(supplierId) ?? cleanText(supplierName),
      kind: 'supplier',
      partyId: supplierId,
      amount: paid,
      method,
    }))
}

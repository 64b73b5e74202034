/** The tables about people and money: customers, suppliers, the staff, what was spent, and cheques. */
import type { Expense } from '@/core/expenses/expense'
import { expenseNature } from '@/core/money/chart'
import { CHEQUE_STATUS_LABEL, type Cheque } from '@/core/money/cheques'
import { customerBalance, supplierBalancesOf } from '@/core/parties/balances'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import { entriesByCustomer } from '@/core/parties/partyEntry'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { PAYROLL_KIND_LABEL, type PayrollEntry } from '@/core/staff/payroll'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { link } from '@/features/reports/kit'
import { dataset, type RowContext } from './dataset'
import { DIRECTIONS, methodOptions, projectName } from './salesDatasets'

/**
 * Which rows fall in a period is decided by the expense's own date, not by when it was entered.
 */
export const expenses = dataset<Expense>({
  id: 'expenses',
  label: 'المصروفات',
  // Either capability opens the table, so somebody who only records expenses can still list them.
  gate: ({ seeReports, manageExpenses }) => seeReports || manageExpenses,
  date: 'date',
  timed: true,
  // Expenses of any nature other than cost are dropped here, before any filter or total sees them.
  items: ({ ledger }) => (ledger.expenses ?? NO_ROWS).filter((expense) => expenseNature(expense) === 'cost'),
  at: ({ createdAt }) => createdAt,
  columns: [
    { id: 'date', label: 'التاريخ', type: 'date', value: ({ date }) => date },
    {
      id: 'category',
      label: 'البند',
      type: 'text',
      none: 'غير مصنّف',
      // No category gives null, while an id whose name cannot be found gives a general label. The
      // key below stays the id, so two such categories remain distinct to count_distinct although
      // they read alike.
      value: ({ categoryId }, { names }) =>
        categoryId ? (names.category(categoryId) ?? 'مصروفات أخرى') : null,
      key: ({ categoryId }) => categoryId,
    },
    { id: 'amount', label: 'المبلغ', type: 'money', value: ({ amount }) => amount },
    {
      id: 'method',
      label: 'طريقة الدفع',
      type: 'text',
      options: methodOptions,
      value: ({ method }) => method,
    },
    { id: 'note', label: 'ملاحظة', type: 'text', value: ({ note }) => cleanText(note) },
    {
      id: 'paid_to',
      label: 'الجهة',
      type: 'text',
      entity: 'supplier',
      none: 'بدون جهة',
      link: link.supplier,
      value: ({ paidToSupplierId }, { names }) => names.supplier(paidToSupplierId),
      key: ({ paidToSupplierId }) => paidToSupplierId,
    },
  ],
})

/**
 * One customer with the figures worked out from their documents. The last day is absent when there
 * has been no sale.
 */
type Buyer = {
  readonly customer: CustomerRecord
  readonly balance: MoneyAmount
  readonly invoices: number
  readonly bought: MoneyAmount
  readonly last?: IsoDay
}

/**
 * There is no date column to cut by, so runView applies no period here and the figures cover all
 * the books. The hint points to the tables that do have dates.
 */
export const customers = dataset<Buyer>({
  id: 'customers',
  label: 'الزبائن',
  gate: ({ managePayments, seeReports }) => managePayments || seeReports,
  windowHint: 'invoices or sales_lines, grouped by customer',
  items: buyers,
  columns: [
    {
      id: 'name',
      label: 'الزبون',
      type: 'text',
      entity: 'customer',
      link: link.customer,
      value: ({ customer }) => cleanText(customer.name),
      key: ({ customer }) => customer.id,
    },
    { id: 'city', label: 'المدينة', type: 'text', value: ({ customer }) => cleanText(customer.city) },
    {
      id: 'group',
      label: 'الفئة',
      type: 'text',
      none: 'بدون فئة',
      value: ({ customer }) => cleanText(customer.group),
    },
    { id: 'balance', label: 'الرصيد', type: 'money', reading: 'customer', value: ({ balance }) => balance },
    { id: 'last_invoice', label: 'آخر فاتورة', type: 'date', value: ({ last }) => last },
    { id: 'invoices', label: 'الفواتير', type: 'number', value: ({ invoices }) => invoices },
    { id: 'total_bought', label: 'مجموع مشترياته', type: 'money', value: ({ bought }) => bought },
  ],
})

/**
 * Must stay a function declaration: the dataset above refers to it while the module loads, before
 * a const in this place would have a value. The same holds for vendors.
 */
function buyers({ ledger, rows }: RowContext): Buyer[] {
  // Quotes go before grouping because they are neither a debt nor a purchase, and would otherwise
  // reach the balance and the amount bought. Documents without a customer get undefined instead of
  // an empty id.
  const documentsOf = groupBy(
    rows().filter(({ type }) => type !== 'quote'),
    ({ customerId }) => customerId || undefined,
  )
  // Starts from the customer records, so a customer with no documents still has a row, with 0
  // invoices and 0 bought. Documents whose customer has no record are not shown in this table.
  return (ledger.customers ?? NO_ROWS).map((customer) => {
    const own = documentsOf.get(customer.id) ?? NO_ROWS
    const sales = own.filter(({ type }) => type === 'sale')
    // The figures rest on different sets. The balance sees sales, returns and ledger entries, the
    // invoice count and last day see sales only, and the amount bought takes returns off. A sale
    // of 100 and a return of 30 give 1 invoice and 70 bought.
    return {
      customer,
      balance: customerBalance(own, entriesByCustomer(ledger.entries).get(customer.id)),
      invoices: sales.length,
      bought: sumOf(own, ({ type, total }) => (type === 'return' ? -total : total)),
      last: latest(sales),
    }
  })
}

/**
 * One supplier with their figures. The balance and the amount bought come from separate reckonings
 * and need not agree.
 */
type Vendor = {
  readonly supplier: SupplierRecord
  readonly balance: MoneyAmount
  readonly bought: MoneyAmount
  readonly last?: IsoDay
}

/**
 * Like customers, this table has no period of its own, so its amounts cover all the purchases and
 * bills in the books.
 */
export const suppliers = dataset<Vendor>({
  id: 'suppliers',
  label: 'المورّدون',
  gate: ({ manageExpenses, seeReports }) => manageExpenses || seeReports,
  windowHint: 'purchases or purchase_lines, grouped by supplier',
  items: vendors,
  columns: [
    {
      id: 'name',
      label: 'المورّد',
      type: 'text',
      entity: 'supplier',
      link: link.supplier,
      value: ({ supplier }) => cleanText(supplier.name),
      key: ({ supplier }) => supplier.id,
    },
    { id: 'city', label: 'المدينة', type: 'text', value: ({ supplier }) => cleanText(supplier.city) },
    { id: 'balance', label: 'الرصيد', type: 'money', reading: 'supplier', value: ({ balance }) => balance },
    { id: 'last_purchase', label: 'آخر شراء', type: 'date', value: ({ last }) => last },
    { id: 'total_bought', label: 'مجموع المشتريات', type: 'money', value: ({ bought }) => bought },
  ],
})

/**
 * The balance comes from entries, expenses and purchases together, while the amount bought and the
 * last day rest on the bills gathered below.
 */
function vendors({ ledger }: RowContext): Vendor[] {
  const { entries, expenses: spent, purchases } = ledger
  const balances = supplierBalancesOf(entries, spent, purchases)
  // Brings purchases and bills entered by hand into one shape, so they can be grouped and added up
  // together. A purchase of 100 and a bill of 40 make 140 bought. Bill entries of zero or less are
  // left out of this sum, though the balance is still given all entries.
  const bills = [
    ...(purchases ?? NO_ROWS).map(({ supplierId, date, goodsTotal }) => ({
      supplierId,
      date,
      amount: goodsTotal,
    })),
    ...(entries ?? NO_ROWS)
      .filter(({ party, kind, amount }) => party === 'supplier' && kind === 'bill' && amount > 0)
      .map(({ partyId, date, amount }) => ({ supplierId: partyId, date, amount })),
  ]
  const billsOf = groupBy(bills, ({ supplierId }) => supplierId || undefined)
  // Suppliers without bills or a known balance keep their row, with zeros and no last day.
  return (ledger.suppliers ?? NO_ROWS).map((supplier) => {
    const own = billsOf.get(supplier.id) ?? NO_ROWS
    return {
      supplier,
      balance: balances.get(supplier.id) ?? 0,
      bought: sumOf(own, ({ amount }) => amount),
      last: latest(own),
    }
  })
}

/**
 * Relies on days written year first, whose text order is their date order. The sort works on the
 * list made by map, so the caller's records keep their order. An empty list gives undefined.
 */
function latest(records: readonly { readonly date: IsoDay }[]): IsoDay | undefined {
  return records
    .map(({ date }) => date)
    .sort()
    .at(-1)
}

/**
 * The period is cut by the due date, not the day written on the cheque. Being marked as future,
 * the table shows every date until a period is asked for, so cheques not yet due are seen.
 */
export const cheques = dataset<Cheque>({
  id: 'cheques',
  label: 'الصكوك',
  gate: ({ managePayments, seeReports }) => managePayments || seeReports,
  date: 'due_date',
  future: true,
  // The gate lets in those who only manage payments, but they get received cheques alone. The
  // others need one of the two further capabilities.
  items: ({ ledger, can }) =>
    (ledger.cheques ?? NO_ROWS).filter(
      ({ kind }) => kind === 'received' || can.manageExpenses || can.seeReports,
    ),
  columns: [
    { id: 'number', label: 'الرقم', type: 'text', value: ({ number }) => number || null },
    {
      id: 'party',
      label: 'الطرف',
      type: 'text',
      value: ({ partyName }) => cleanText(partyName),
      // The party type is part of the key, so a customer and a supplier with the same id are not
      // taken for one party. An id of 7 without a type gives p:7, and without an id there is no
      // composed key.
      key: ({ partyType = 'p', partyId }) => partyId && `${partyType}:${partyId}`,
    },
    { id: 'bank', label: 'المصرف', type: 'text', value: ({ bank }) => cleanText(bank) },
    { id: 'date', label: 'تاريخ الصك', type: 'date', value: ({ date }) => date },
    { id: 'due_date', label: 'الاستحقاق', type: 'date', value: ({ dueDate }) => dueDate },
    { id: 'amount', label: 'القيمة', type: 'money', value: ({ amount }) => amount },
    {
      id: 'status',
      label: 'الحالة',
      type: 'text',
      options: CHEQUE_STATUS_LABEL,
      value: ({ status }) => status,
    },
    {
      id: 'direction',
      label: 'الاتجاه',
      type: 'text',
      options: DIRECTIONS,
      // Any kind other than received counts as going out.
      value: ({ kind }) => (kind === 'received' ? 'in' : 'out'),
    },
  ],
})

export const payroll = dataset<PayrollEntry>({
  id: 'payroll',
  label: 'الرواتب والسلف',
  // Narrower than the other tables here: managing expenses or payments is not enough to see pay.
  gate: ({ seeReports }) => seeReports,
  date: 'date',
  timed: true,
  items: ({ ledger }) => ledger.payroll ?? NO_ROWS,
  at: ({ createdAt }) => createdAt,
  columns: [
    { id: 'date', label: 'التاريخ', type: 'date', value: ({ date }) => date },
    {
      id: 'employee',
      label: 'الموظف',
      type: 'text',
      link: link.employee,
      // The employee's present name comes first, and the name kept on the entry serves when the id
      // no longer leads to one. Grouping by the id keeps old and new entries of a renamed employee
      // together.
      value: ({ employeeId, employeeName }, { names }) =>
        names.employee(employeeId) ?? cleanText(employeeName),
      key: ({ employeeId }) => employeeId,
    },
    { id: 'kind', label: 'النوع', type: 'text', options: PAYROLL_KIND_LABEL, value: ({ kind }) => kind },
    { id: 'amount', label: 'المبلغ', type: 'money', value: ({ amount }) => amount },
    { id: 'deducted', label: 'المخصوم', type: 'money', value: ({ deducted }) => deducted },
    { id: 'net', label: 'الصافي', type: 'money', value: ({ net }) => net },
    {
      id: 'project',
      label: 'المشروع',
      type: 'text',
      none: 'بدون مشروع',
      link: link.project,
      // Takes the whole context, since projectName looks the project up itself.
      value: ({ projectId }, context) => projectName(projectId, context),
      key: ({ projectId }) => projectId,
    },
  ],
})

/** A barcode that was read into the field of a price, a sum or a count is refused, wherever it was typed. */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveExpense } from '@/books/expenses/saveExpense'
import { applyCustomerImport } from '@/books/imports/importParties'
import { saveTransfer } from '@/books/money/transfers'
import { addCustomer } from '@/books/parties/customers'
import { addAdjustment, setOpeningBalance } from '@/books/parties/entries'
import { recordFundBatch } from '@/books/projects/fund/batches'
import { saveFundTerms } from '@/books/projects/fund/terms'
import { saveWorker } from '@/books/projects/labour/workers'
import { saveSubcontract } from '@/books/projects/subcontracts/subcontracts'
import { addPayment, settleCustomerDebt } from '@/books/sales/collect'
import { saveRecurring } from '@/books/sales/recurringInvoices'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveEmployee } from '@/books/staff/employees'
import { savePayroll } from '@/books/staff/payroll'
import { adjustStock, saveCount } from '@/books/stock/adjustments'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { anExpense, aTransfer } from '@/core/money/testing/fixtures'
import { aProject, aSubcontract } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { anEmployee, aPayrollEntry } from '@/core/staff/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'

/**
 * Thirteen digits, used as they stand where a field takes a quantity: the qty of a line, an
 * ingredient of a recipe, a stock, or a count.
 */
const BARCODE = 6_291_041_500_213
/**
 * The same digits in a field of money, a thousand times as large: 6,291,041,500,213,000. That is
 * still below 9,007,199,254,740,991, the largest integer a number holds exactly, so the refusal
 * has to come from a limit on size and not from lost precision.
 */
const money = BARCODE * 1_000

// No ids are set here, so the cases that name 'invoice-1', 'customer-1' or 'product' lean on the
// fixtures' defaults. If a default changed, a case could fail for a record that is not found
// instead of for its number.
beforeEach(() =>
  openTestBusiness({
    catalog: [aProduct()],
    customers: [aCustomer()],
    employees: [anEmployee()],
    invoices: [anInvoice()],
  }),
)

// Each write is wrapped in a function because the table is built while the tests are being
// collected, before beforeEach has opened the books. The correction passes the sum as a negative,
// so a limit that compared only upwards would let it through.
it.each<[string, () => Promise<unknown>]>([
  [
    'the price of a line',
    () => saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ unitPrice: money })] })),
  ],
  ['a payment', () => addPayment('invoice-1', money)],
  ['a payment of chosen sales', () => settleCustomerDebt(['invoice-1'], money)],
  ['a correction', () => addAdjustment('customer', 'customer-1', -money)],
  ['an opening balance', () => setOpeningBalance('customer', 'customer-1', money)],
  ["a new customer's opening balance", () => addCustomer({ id: 'new', name: 'منى', opening: money })],
  ['an imported balance', () => applyCustomerImport([{ outcome: 'add', name: 'منى', opening: money }])],
  [
    'a recurring line',
    () => saveRecurring({ ...aRecurringInvoice(), lines: [anInvoiceLine({ qty: BARCODE })] }),
  ],
  ["a product's price", () => saveProduct({ name: 'سكر', salePrice: money })],
  [
    'the price of a pack',
    () => saveProduct({ name: 'سكر', packs: [{ unit: 'كرتونة', per: 12, price: money }] }),
  ],
  ['an ingredient', () => saveProduct({ name: 'عجين', recipe: aRecipe({ product: BARCODE }) })],
  [
    "a recipe's other costs",
    () => saveProduct({ name: 'عجين', recipe: aRecipe({ product: 1 }, { extra: money }) }),
  ],
  ["a product's stock", () => saveProduct({ id: 'product', name: 'أرز', stock: BARCODE })],
  [
    'stock that is put right with its cost',
    () =>
      saveProduct({ id: 'product', name: 'أرز', stock: BARCODE, costPrice: 2_000 }, '', {
        isMistyped: true,
        isCostMistyped: true,
      }),
  ],
  ['an adjustment of stock', () => adjustStock('product', BARCODE)],
  ['a count', () => saveCount([{ productId: 'product', counted: BARCODE }])],
  ['an expense', () => saveExpense(anExpense({ amount: money }))],
  ['the money of a client', () => recordFundBatch({ project: aProject(), amount: money })],
  ['a fixed fee', () => saveFundTerms({ projectId: aProject().id, earn: 'fee', fee: money }, aProject())],
  ['a transfer', () => saveTransfer(aTransfer({ amount: money }))],
  ["a labourer's wage", () => saveWorker({ name: 'علي', dailyWage: money })],
  ["a subcontractor's contract", () => saveSubcontract(aSubcontract({ value: money }))],
  ["an employee's salary", () => saveEmployee({ name: 'خالد', salary: money })],
  [
    'a payment of salary',
    () => savePayroll({ ...aPayrollEntry({ amount: money }), employeeId: anEmployee().id }),
  ],
])('refuses it as %s', async (_field, write) => {
  // Taken after the books are opened and before the write, so that the seeded records themselves
  // do not count as a change.
  const before = getData()
  // A string given to toThrow matches part of the message. A refusal for another reason, such as a
  // missing name or an unknown id, therefore fails the case, and so does a write that goes
  // through.
  await expect(write()).rejects.toThrow('أكبر من أن يُكتب')
  // The error alone is not enough: a new customer saved before his opening balance was refused
  // would show up here as an extra record.
  expect(getData()).toEqual(before)
})

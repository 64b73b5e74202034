/*
 * Drives `saveForm` with invoice forms and checks the invoices, payments, stock and balances that
 * it leaves in the store. A test opens a test business first, then builds its form, either as a
 * new document with `aForm` or from a stored one with `formOf`, saves it, and reads the result
 * back through `getData` or `storedRow`. The store is shared state, so what a form is built from
 * has to be read after the returns, payments or entries that it must know of. Text typed into a
 * form is in whole units while stored money is in thousandths: '30' is booked as 30_000.
 */
import { laterMoment, saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf, expectBooksToAgree } from '@/core/accounting/testing/laws'
import { packLine } from '@/core/catalogue/packs'
import { ACCOUNT } from '@/core/money/chart'
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import { accountBalanceOf, invoiceRemainingFor, refundableFor, takenOff } from '@/core/parties/remaining'
import { aContract, aProject } from '@/core/projects/testing/fixtures'
import { recordsWith } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { paymentsByInvoice, sumPayments } from '@/core/sales/payment'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { computeTotals } from '@/core/sales/totals'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { aForm, anEditLine } from '@/features/sales/editor/testing/fixtures'
import { nextTask } from '@/platform/device/nextTask'
import { newRecorder } from '@/platform/device/notifications'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { pickedLines, soldIn } from './addingLines'
import { blankLine } from './editLine'
import { formFigures } from './formFigures'
import { formOf, type InvoiceForm, withCustomer } from './invoiceForm'
import { saveForm } from './saveForm'

const save = (form: InvoiceForm) => saveForm(form)

/**
 * `map` makes a new array, so sorting it leaves the store's own list alone. Amounts come out
 * ascending, and expected lists must be written in that order, whatever order the payments were
 * booked in.
 */
const paidAmounts = () =>
  getData()
    .payments?.map(({ amount }) => amount)
    .sort((a, b) => a - b)

describe('a new document', () => {
  beforeEach(() => openTestBusiness())

  // The rows follow the order of the checks in `saveForm`: no items, a device line without its
  // device, a total that is not above zero, then the payment. A discount of 100 on a sale of 100
  // leaves 0 and is refused; 100.5 paid on 100 is more than remains. The device's name is typed
  // with a trailing space, which the message must trim.
  it.each([
    { form: { lines: [blankLine()] }, refusal: 'أضف صنفًا واحدًا على الأقل.' },
    {
      form: { lines: [anEditLine(), anEditLine({ name: 'هاتف ', units: [] })] },
      refusal: 'اختر الجهاز لسطر «هاتف».',
    },
    { form: { discountText: '100' }, refusal: 'الإجمالي يجب أن يكون أكبر من صفر.' },
    { form: { paymentType: 'credit', paidText: '100.5' }, refusal: 'أكبر من المتبقي.' },
    {
      form: { lines: [anEditLine({ price: '6291041500213', toCatalogue: true })] },
      refusal: 'سعر «سكر» أكبر من أن يُكتب. الحد الأقصى 999,999,999.',
    },
  ] as const)('is refused with "$refusal"', async ({ form, refusal }) => {
    // Given a string, `toThrow` looks for it anywhere in the message, so a row may hold just a
    // part of the refusal.
    await expect(save(aForm(form))).rejects.toThrow(refusal)
    expect(getData().invoices).toEqual([])
  })

  // A due day is written for a new document when something is owed or when credit covers a sale on
  // account. Of 100 with 30 paid, 70 is owed and the day is set; paid in full, it stays undefined.
  // A quote books no payment and gets no day, although 30 was typed.
  it.each<{ what: string; form: Partial<InvoiceForm>; paid: number[]; dueDate?: string }>([
    { what: 'paid in full', form: {}, paid: [100_000] },
    {
      what: 'paid in part',
      form: { paymentType: 'credit', paidText: '30' },
      paid: [30_000],
      dueDate: '2024-06-06',
    },
    { what: 'that is a quote', form: { type: 'quote', paymentType: 'credit', paidText: '30' }, paid: [] },
  ])('$what has a due day only if something is owed', async ({ form, paid, dueDate }) => {
    await save(aForm(form))
    expect(paidAmounts()).toEqual(paid)
    // Mapping to the due days also counts the documents: `[undefined]` does not equal an empty
    // list, so one invoice must have been saved even where no day is expected.
    expect(getData().invoices?.map((invoice) => invoice.dueDate)).toEqual([dueDate])
  })

  // `saveForm` asks for the permission when a new document has a due day, so a cash sale must
  // leave the phone unasked.
  it.each([
    { paymentType: 'cash', asks: false },
    { paymentType: 'credit', asks: true },
  ] as const)('with payment by $paymentType asks whether it may remind of its day: $asks', async (sale) => {
    // The permission starts as refused but open to asking, so finding it granted afterwards proves
    // that the question was put. `Object.assign` changes the recorder in place and returns that
    // same object.
    const phone = Object.assign(globalThis.noticeRecorder ?? newRecorder(), {
      permission: { granted: false, canAskAgain: true },
    })
    await save(aForm({ paymentType: sale.paymentType }))
    // `saveForm` starts the question without awaiting it, so the answer may come after the save
    // has resolved. Without this wait the check could read the permission too early.
    await nextTask()
    expect(phone.permission.granted).toBe(sale.asks)
  })

  // The form still says 'bank', but the method is picked from the visible ones alone, and with
  // bank hidden that gives cash.
  it('is paid by the method that the form shows where the chosen one was hidden since', async () => {
    const paymentMethods = DEFAULT_PAYMENT_METHODS.map((each) => ({ ...each, hidden: each.id === 'bank' }))
    await openTestBusiness({ settings: { paymentMethods } })
    await save(aForm({ method: 'bank' }))
    expect(getData().payments).toMatchObject([{ method: 'cash' }])
  })

  // Both calls get the same form and therefore the same document id. The second save must end up
  // on the document and payment of the first instead of adding its own.
  it('is one document with one payment when saved twice at once', async () => {
    const form = aForm()
    await Promise.all([save(form), save(form)])
    expect(getData().invoices).toHaveLength(1)
    expect(paidAmounts()).toEqual([100_000])
  })

  // The new products travel in the same input as the invoice, so a refusal by the closed books
  // must stop both. Two lines with the same name must share one product, and saving the same form
  // again with a note must neither add a second product nor a second invoice.
  it('leaves no product behind when it is refused, and makes one when it is saved after all', async () => {
    await seed({ settings: { booksClosedThrough: '2024-05-07' } })
    const lines = ['first', 'second'].map((key) => anEditLine({ key, toCatalogue: true }))
    const form = aForm({ lines })
    await expect(save(form)).rejects.toThrow('الدفاتر مقفلة')
    expect(getData().catalog).toEqual([])
    // 2024-05-08 is the first day after the closed period. The saves run one after the other, so
    // the second meets the product and the invoice that the first has stored.
    for (const notes of ['', 'سلّمها علي']) await save({ ...form, date: '2024-05-08', notes })

    const { catalog, invoices } = getData()
    expect(catalog).toMatchObject([{ name: 'سكر', salePrice: 100_000 }])
    // The id is read from the stored product, so both invoice lines are shown to point at the one
    // that was really made.
    const item = { productId: catalog?.[0]?.id }
    expect(invoices).toMatchObject([{ items: [item, item] }])
  })

  // No customer is stored under the id 'deleted', so `inputOf` drops the id of this new document
  // and passes on the name alone. The invoice must then carry the id of the account opened under
  // that name.
  it('opens an account anew for a customer who was deleted since he was chosen', async () => {
    await save(aForm({ party: { id: 'deleted', name: 'علي' }, paymentType: 'credit' }))
    const { customers, invoices } = getData()
    expect(customers).toMatchObject([{ name: 'علي' }])
    expect(invoices).toMatchObject([{ customerId: customers?.[0]?.id, customerName: 'علي' }])
  })

  // The form names bank as its method but no account, and the first of the two in the settings has
  // to be taken.
  it('pays into the bank account that its picker showed', async () => {
    await seed({ settings: { bankAccounts: ['first', 'second'].map((id) => ({ id, name: id })) } })
    await save(aForm({ method: 'bank' }))
    expect(getData().payments).toMatchObject([{ method: 'bank', bankAccountId: 'first' }])
  })
})

// With a credit of 60, a sale of 100 needs 40 in cash. A discount of 40 leaves a total of 60,
// which the credit covers entirely, yet the sale on account keeps its due day. Typing 100 as paid
// leaves the credit untouched, and as nothing is then owed or covered, there is no due day.
it.each<{ sale: string; form: Partial<InvoiceForm>; cash: number[]; dueDate?: string }>([
  { sale: 'paid in full', form: {}, cash: [40_000] },
  { sale: 'on account', form: { paymentType: 'credit' }, cash: [], dueDate: '2024-06-06' },
  {
    sale: 'that the credit covers',
    form: { paymentType: 'credit', discountText: '40' },
    cash: [],
    dueDate: '2024-06-06',
  },
  { sale: 'paid in cash all the same', form: { paymentType: 'credit', paidText: '100' }, cash: [100_000] },
])(
  'a customer with a credit of 60 pays what that leaves of a sale of 100 $sale',
  async ({ form, cash, dueDate }) => {
    const customer = aCustomer()
    await openTestBusiness({
      customers: [customer],
      entries: [aPartyEntry({ partyId: customer.id, kind: 'credit', amount: -60_000 })],
    })
    // The form has to be told of the credit, since its figures are worked out from the form. The
    // negative entry above is the same 60 as the books hold it.
    await save(aForm({ party: customer, credit: 60_000, ...form }))
    const { payments = [], invoices } = getData()
    // Payments marked `fromBalance` are drawn from his credit. Leaving them out shows the new
    // money alone.
    expect(payments.filter(({ fromBalance }) => !fromBalance).map(({ amount }) => amount)).toEqual(cash)
    expect(invoices).toMatchObject([{ customerId: customer.id }])
    expect(invoices?.[0]?.dueDate).toBe(dueDate)
  },
)

// An overpayment of 30 must survive edits that say nothing about the payment, even when a discount
// of 40 lowers the total to 60. It goes once an amount is typed: 90 typed leaves a single payment
// of 90, so the stored 130 is cut down rather than offset by a second payment.
it.each<{ when: string; change: Partial<InvoiceForm>; paid: number }>([
  {
    when: 'keeps what was paid beyond it when its note is edited',
    change: { notes: 'سلّمها علي' },
    paid: 130_000,
  },
  { when: 'keeps it when its total is lowered', change: { discountText: '40' }, paid: 130_000 },
  { when: 'gives it up when he says so', change: { paymentType: 'credit', paidText: '90' }, paid: 90_000 },
  {
    when: 'gives it up when he says so with a lower total',
    change: { discountText: '40', paymentType: 'credit', paidText: '60' },
    paid: 60_000,
  },
])('a sale of 100 with 130 paid $when', async ({ change, paid }) => {
  const invoice = anInvoice({ total: 100_000 })
  await openTestBusiness({
    invoices: [invoice],
    payments: [aPayment({ invoiceId: invoice.id, amount: 130_000 })],
  })
  await save({ ...formOf(invoice, 130_000, DEFAULT_SETTINGS), ...change })
  expect(paidAmounts()).toEqual([paid])
})

// 20 paid and 80 taken off by the adjustment make up the 100. No edit here may ask for the 80
// again, not even calling the sale paid in full, which would otherwise book it as new money.
it.each<{ when: string; change: Partial<InvoiceForm>; paid: number }>([
  { when: 'its note is edited', change: { notes: 'سلّمها علي' }, paid: 20_000 },
  { when: 'it is called paid in full', change: { paymentType: 'cash' }, paid: 20_000 },
  { when: 'its total is lowered', change: { paymentType: 'cash', discountText: '10' }, paid: 20_000 },
])('owes nothing of a sale that an adjustment has settled, also when $when', async ({ change, paid }) => {
  const invoice = anInvoice({ total: 100_000, dueDate: '2024-06-06' })
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [invoice],
    payments: [aPayment({ invoiceId: invoice.id, amount: 20_000 })],
    entries: [aPartyEntry({ partyId: invoice.customerId, kind: 'adjustment', amount: -80_000 })],
  })
  // `takenOff` tells the form what besides payments has settled the sale. It reads the store, so
  // it has to come after the business is opened.
  const form = { ...formOf(invoice, 20_000, DEFAULT_SETTINGS, takenOff(getData(), invoice.id)), ...change }
  expect(formFigures(form).owed).toBe(0)
  await save(form)
  expect(paidAmounts()).toEqual([paid])
  // A saved sale keeps its due day although nothing is owed at present, because deleting the
  // adjustment would make it owed again.
  expect(getData().invoices).toMatchObject([{ dueDate: '2024-06-06' }])
})

// Typing a name leaves the form without a customer id, as if the sale went to somebody new.
// `withOwnCustomer` finds that the name belongs to the sale's own customer and links him again, so
// the payment stays as it was and no entry is written to his account.
it('leaves a sale as it was paid where the name of its own customer was typed as a new one', async () => {
  const customer = aCustomer()
  const [invoice, payment] = [anInvoice(), aPayment({ groupId: 'receipt' })]
  await openTestBusiness({ customers: [customer], invoices: [invoice], payments: [payment] })
  const settled = { takenBack: 0, adjusted: 0, fromAccount: [payment] }
  const opened = formOf(invoice, payment.amount, DEFAULT_SETTINGS, settled)
  await save(withCustomer(opened, { name: customer.name }, (lines) => lines))
  expect(getData()).toMatchObject({
    invoices: [{ customerId: customer.id }],
    payments: [payment],
    entries: [],
  })
})

// Ten at 0.255 and one price of 14.177 cannot be shown in whole units without rounding. Editing
// just the note must not recompute the stored figures with the decimals shown now, and this holds
// in both directions.
it.each([
  { written: 3, shown: 0 },
  { written: 0, shown: 3 },
])('a sale that was written with $written decimals keeps its figures with $shown', async (of) => {
  const items = [anInvoiceLine({ qty: 10, unitPrice: 255 }), anInvoiceLine({ unitPrice: 14_177 })]
  const terms = { discount: { mode: 'percent', value: 7 }, taxRate: 5 } as const
  // The expected figures are computed with the decimals the sale was written with, while the
  // settings below use the ones shown now.
  const { subtotal, total } = computeTotals(items, terms.discount, of.written, terms.taxRate)
  const invoice = anInvoice({ items, ...terms, subtotal, total })
  await openTestBusiness({ invoices: [invoice], settings: { decimals: of.shown } })
  const opened = formOf(invoice, 0, { ...DEFAULT_SETTINGS, decimals: of.shown })
  await save({ ...opened, notes: 'سلّمها علي' })
  expect(getData().invoices).toMatchObject([{ items, ...terms, subtotal, total, notes: 'سلّمها علي' }])
})

// The old line stays at 10 × 255 = 2_550 and the new one adds 4_000, which gives 6_550. Rounding
// the old line to whole units on the way would shift the sum.
it('adds to an older sale just what is added to it where fewer decimals are shown by now', async () => {
  const invoice = anInvoice({ items: [anInvoiceLine({ qty: 10, unitPrice: 255 })] })
  await openTestBusiness({ invoices: [invoice], settings: { decimals: 0 } })
  const opened = formOf(invoice, 0, { ...DEFAULT_SETTINGS, decimals: 0 })
  await save({ ...opened, lines: [...opened.lines, anEditLine({ price: '4' })] })
  expect(getData().invoices).toMatchObject([{ subtotal: 6_550, total: 6_550 }])
})

// Ten cartons are 120 cans. The two cartons sold earlier count as 24 cans, not as 2, and the added
// can takes one more, so 95 remain.
it('adds cans to a sale from when cartons were counted, however much dearer they are by now', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: 'كرتون', stock: 10, costPrice: 120_000 })] })
  const items = [anInvoiceLine({ productId: 'product', qty: 2, unitPrice: 150_000 })]
  await saveInvoice(anInvoiceInput({ id: 'sale', customerId: undefined, customerName: '', items }))
  const cans = { id: 'product', name: 'أرز', unit: 'علبة' }
  await saveProduct(cans, undefined, { unitsInOne: 12 })
  // A separate save sets a can at 60, where a whole carton of 12 had cost 120. Such a jump in cost
  // must not affect how the old line is counted.
  await saveProduct({ ...cans, costPrice: 60_000 })
  const terms = { decimals: 3, listPrice: () => 90_000, sellsDevices: false }
  const can = { name: 'أرز', product: storedRow('catalog', 'product'), qty: 1 }
  const picked = pickedLines([can], 'can', terms)
  // The second pass adds no line. It reopens and saves the sale as it now stands, and the stock
  // has to stay at 95, so nothing is converted or deducted twice.
  for (const added of [picked, []]) {
    const opened = formOf(storedRow('invoices', 'sale') ?? anInvoice(), 0, DEFAULT_SETTINGS)
    await save({ ...opened, lines: [...opened.lines, ...added] })
    expect(storedRow('catalog', 'product')?.stock).toBe(120 - 24 - 1)
  }
})

// Six boxes were sold as 120 cups, leaving 80. A box turns out to hold 24, so the 4 boxes left are
// 96 cups: a growth of 16, with the cost per cup falling from 2_400 to 2_000. Buying 96 more at
// 4_000 makes 192 at an average of 3_000. Putting the sale right must disturb neither figure.
it('leaves boxes at their cost where an older sale is put right to what they truly hold', async () => {
  const box = { unit: 'علبة', per: 20 }
  const cups = aProduct({ unit: 'حبة', stock: 200, costPrice: 2_400, packs: [box] })
  await openTestBusiness({ catalog: [cups] })
  const items = [anInvoiceLine({ ...packLine(box, 6, 60_000), productId: 'product' })]
  await saveInvoice(anInvoiceInput({ id: 'sale', customerId: undefined, customerName: '', items }))
  await laterMoment()
  const pack = { ...box, per: 24 }
  const told = { growth: 16, countedAs: 'علبة' }
  await saveProduct({ id: 'product', name: 'أكواب', packs: [pack] }, undefined, told)
  const dearer = aPurchaseItem({ ...packLine(pack, 4, 0), unitCost: 4_000, landedUnitCost: 4_000 })
  await savePurchase(aPurchase({ date: isoDay(), items: [dearer], createdAt: undefined }))
  const product = storedRow('catalog', 'product') ?? cups
  const opened = formOf(storedRow('invoices', 'sale') ?? anInvoice(), 0, DEFAULT_SETTINGS)
  const terms = { decimals: 3, listPrice: () => 72_000 }
  // The six boxes stay six but now mean 144 cups, so the total remains 6 × 60_000 = 360_000, not
  // the list price of 72_000. Their cost is kept too: 120 × 2_400 spread over 144 cups is 2_000
  // each.
  await save({ ...opened, lines: opened.lines.map((line) => soldIn(line, { product, pack }, terms)) })
  expect(storedRow('catalog', 'product')).toMatchObject({ stock: 192, costPrice: 3_000 })
  expect(storedRow('invoices', 'sale')).toMatchObject({
    total: 360_000,
    items: [{ qty: 144, costAtSale: 2_000 }],
  })
})

it.each<{
  was: number
  becomes: string
  sold: Partial<InvoiceRecord>
  refund: number
  paid: number
  owed: number
}>([
  {
    was: 0,
    becomes: '5',
    sold: { customerId: undefined, customerName: '' },
    refund: 0,
    paid: 40_000,
    owed: 0,
  },
  { was: 12_500, becomes: '15', sold: {}, refund: 50_000, paid: 10_000, owed: 140_000 },
])(
  'asks of a sale what four of ten leave that came back at $was, once they cost $becomes',
  async ({ was, becomes, sold, refund, paid, owed }) => {
    const cloth = { name: 'قماش', unitPrice: was }
    const sale = anInvoice({ ...sold, items: [anInvoiceLine({ ...cloth, qty: 10 }), anInvoiceLine()] })
    // `sourceId` and `sourceLine` tie the return to the first line of the sale. The cloth must
    // therefore stay first, and the price is changed at index 0 below.
    const items = [anInvoiceLine({ ...cloth, qty: 4, sourceId: sale.id, sourceLine: 0 })]
    const back = anInvoice({ ...sold, id: 'back', type: 'return', items })
    const refunds = refund ? [aPayment({ id: 'refund', invoiceId: back.id, amount: refund })] : []
    await openTestBusiness({
      customers: [aCustomer()],
      invoices: [sale, back],
      payments: [aPayment({ invoiceId: sale.id }), ...refunds],
    })
    const opened = formOf(sale, 10_000, DEFAULT_SETTINGS, takenOff(getData(), sale.id))
    const lines = opened.lines.map((line, at) => (at === 0 ? { ...line, price: becomes } : line))
    // What the form promises before saving is compared with the same figure that the books give
    // afterwards. The return itself must be left with nothing open.
    expect(formFigures({ ...opened, lines })).toMatchObject({ paid, owed })
    await save({ ...opened, lines })
    expect(invoiceRemainingFor(getData(), sale.id)).toBe(owed)
    expect(invoiceRemainingFor(getData(), back.id)).toBe(0)
  },
)

/**
 * One rise, two falls and then the original price, all saved in turn on the same sale. The last
 * one must bring money and debt back to where they began.
 */
const PRICES = [15, 10, 8, 12.5]

// A sale paid when it was made has its difference settled in money, whatever it was called. One
// that began on account changes the debt instead, even if he has paid it since.
describe.each([
  { sale: 'paid in cash', paid: 125_000, method: 'cash', change: 'collects or gives back' },
  { sale: 'paid by transfer', paid: 125_000, method: 'bank', change: 'collects or gives back' },
  { sale: 'paid by card', paid: 125_000, method: 'card', change: 'collects or gives back' },
  {
    sale: 'paid at once though called «آجلة»',
    type: 'credit' as const,
    paid: 125_000,
    method: 'cash',
    change: 'collects or gives back',
  },
  { sale: 'on account', paid: 0, method: 'cash', change: 'changes his debt by' },
  { sale: 'paid since', paid: 0, collected: 125_000, change: 'changes his debt by' },
])('a new price of a sale $sale $change what it changes on the six of ten that he kept', (sold) => {
  // The four returned are worth 4 × 12.5 = 50, which is refunded wholly, not at all, or as 30 with
  // the other 20 left to his account.
  it.each([
    { with: 'paid out', refund: 50_000 },
    { with: 'credited', refund: 0 },
    { with: 'paid out in part', refund: 30_000 },
  ])('the others being $with', async ({ refund }) => {
    const customer = aCustomer()
    await openTestBusiness({ customers: [customer] })
    const buyer = { customerId: customer.id, customerName: customer.name }
    // The payment type follows from the amount paid unless the row names one. That is how a sale
    // can be called credit and still be paid in full at once.
    const id = await saveInvoice(
      anInvoiceInput({
        ...buyer,
        items: [anInvoiceLine({ qty: 10, unitPrice: 12_500 })],
        paymentType: sold.type ?? (sold.paid ? 'cash' : 'credit'),
        initialPaid: sold.paid,
        initialMethod: sold.method,
      }),
    )
    if (sold.collected) await payCustomerAccount(customer.id, sold.collected)
    const allocations = [{ invoiceId: id, lineIndex: 0, qty: 4 }]
    await createCustomerReturn(buyer, { allocations, refundCash: refund })

    // Cash, bank and card clearing are added up, so one expectation serves all three methods. An
    // account without a balance counts as 0.
    const moneyNow = () => {
      const balances = balancesOf(journalOfLedger(getData()))
      return sumOf([ACCOUNT.cash, ACCOUNT.bank, ACCOUNT.cardClearing], (each) => balances.get(each) ?? 0)
    }
    const owes = () => accountBalanceOf(getData(), customer.id)
    // The starting point is taken after the return, so the refund is not mistaken for an effect of
    // the new prices.
    const [money, debt] = [moneyNow(), owes()]
    for (const price of PRICES) {
      // The sale, its payments and what was taken off are read anew for every price, because the
      // save before may have changed them. Were the sale missing, nothing would be saved and the
      // first price would already fail the check below.
      const [sale] = recordsWith([id], getData().invoices)
      const paid = sumPayments(paymentsByInvoice(getData().payments).get(id))
      const opened = sale && formOf(sale, paid, DEFAULT_SETTINGS, takenOff(getData(), id))
      if (opened)
        await save({ ...opened, lines: opened.lines.map((line) => ({ ...line, price: `${price}` })) })

      // Measured from the original 12.5 and not from the price before, so corrections must replace
      // one another instead of piling up. For six kept, 15 gives +15_000, 8 gives −27_000 and 12.5
      // gives 0.
      const onKept = 6 * (price * 1_000 - 12_500)
      expect([moneyNow(), owes()]).toEqual(sold.paid ? [money + onKept, debt] : [money, debt + onKept])
      if (sold.paid) expect(invoiceRemainingFor(getData(), id)).toBe(0)
      expectBooksToAgree(getData(), getData().settings)
    }
  })
})

// Returning the goods of 12 without a refund pays the open sale of 8 and leaves a credit of 4.
// Another 8 on that sale takes those 4 first, so 4 is still to pay: owed, partly paid with 3, or
// paid in full.
it.each<{ how: string; projectId?: string; payment: Partial<InvoiceForm>; cash: number; owed: number }>([
  { how: 'on account', payment: {}, cash: 0, owed: 4_000 },
  { how: 'on account, for a project,', projectId: 'project-1', payment: {}, cash: 0, owed: 4_000 },
  { how: 'with a part paid now', payment: { paidText: '3' }, cash: 3_000, owed: 1_000 },
  { how: 'paid in full', payment: { paymentType: 'cash' }, cash: 4_000, owed: 0 },
])(
  'asks $owed $how of a sale that money for other goods had paid, once it costs 8 more than its 8',
  async ({ projectId, payment, cash, owed }) => {
    const customer = aCustomer()
    await openTestBusiness({ customers: [customer] })
    const goods = (unitPrice: number) => ({ items: [anInvoiceLine({ unitPrice })] })
    await saveInvoice(anInvoiceInput({ ...goods(12_000), id: 'paid', initialPaid: 12_000 }))
    await saveInvoice(anInvoiceInput({ ...goods(8_000), id: 'open', projectId }))
    const allocations = [{ invoiceId: 'paid', lineIndex: 0, qty: 1 }]
    const buyer = { customerId: customer.id, customerName: customer.name }
    await createCustomerReturn(buyer, { allocations, refundCash: 0 })

    const sale = storedRow('invoices', 'open') ?? anInvoice()
    const opened = formOf(sale, 0, DEFAULT_SETTINGS, takenOff(getData(), 'open'))
    // Read after the return, this is the 4 that remains once the open sale has been settled, not
    // the full 12.
    const credit = refundableFor(getData(), customer.id)
    const lines = [...opened.lines, anEditLine({ price: '8' })]
    const form = { ...opened, credit, lines, ...payment }
    expect(formFigures(form)).toMatchObject({ paid: cash, fromCredit: 4_000, owed })
    await save(form)
    // The sale and the whole account must show the same debt: the credit is used up and he has no
    // other open sale.
    expect(invoiceRemainingFor(getData(), 'open')).toBe(owed)
    expect(accountBalanceOf(getData(), customer.id)).toBe(owed)
  },
)

// The sale of 100 took 10 from credit and 90 in cash. Paid in full, cash follows the price: 80 for
// 90, and 110 for 120. On account the 90 in cash stays, so a price of 90 frees the credit of 10
// again, shown as −10, and 120 leaves 20 owed.
it.each<{ sale: string; payment: Partial<InvoiceForm>; price: string; cash: number; owed: number }>([
  { sale: 'one paid in full', payment: {}, price: '90', cash: 80_000, owed: 0 },
  { sale: 'one paid in full', payment: {}, price: '120', cash: 110_000, owed: 0 },
  {
    sale: 'one on account',
    payment: { paymentType: 'credit', paidText: '90' },
    price: '90',
    cash: 90_000,
    owed: -10_000,
  },
  {
    sale: 'one on account',
    payment: { paymentType: 'credit', paidText: '90' },
    price: '120',
    cash: 90_000,
    owed: 20_000,
  },
])(
  'puts a price of 100 right to $price as if it had been typed so, where a credit of 10 had paid with cash: $sale',
  async ({ payment, price, cash, owed }) => {
    const customer = aCustomer()
    const entries = [aPartyEntry({ partyId: customer.id, kind: 'credit', amount: -10_000 })]
    await openTestBusiness({ customers: [customer], entries })
    const id = await save(aForm({ party: customer, credit: 10_000, ...payment }))
    const paid = sumPayments(paymentsByInvoice(getData().payments).get(id))
    const opened = formOf(storedRow('invoices', id) ?? anInvoice(), paid, DEFAULT_SETTINGS)
    await save({ ...opened, lines: opened.lines.map((line) => ({ ...line, price })) })
    expect(accountBalanceOf(getData(), customer.id)).toBe(owed)
    // Here `paid` above counted all payments of the sale, but the check leaves out those from his
    // balance to see the cash alone.
    expect(sumPayments(getData().payments?.filter(({ fromBalance }) => !fromBalance))).toBe(cash)
  },
)

describe('a saved sale of 100 with 20.004 paid', () => {
  const invoice = anInvoice({ total: 100_000 })
  // With two decimals the form cannot show the last 4 thousandths of the payment. It is built once
  // for all tests here, which spread it into new forms and leave it unchanged.
  const opened = formOf(invoice, 20_004, { ...DEFAULT_SETTINGS, decimals: 2 })

  beforeEach(() =>
    openTestBusiness({
      invoices: [invoice],
      payments: [aPayment({ invoiceId: invoice.id, amount: 20_004 })],
    }),
  )

  // Reading the rounded text back as an amount would turn 20_004 into 20_000. Marking the sale
  // paid adds the exact rest, 100_000 − 20_004 = 79_996, as a second payment. A discount of 85
  // brings the total to 15, below what was paid, and the payment still stays whole.
  it.each<{ when: string; change: Partial<InvoiceForm>; paid: number[] }>([
    { when: 'untouched, though its text is rounded', change: {}, paid: [20_004] },
    { when: 'marked paid in full', change: { paymentType: 'cash' }, paid: [20_004, 79_996] },
    { when: 'nothing was paid after all', change: { paidText: '0' }, paid: [] },
    { when: 'its total falls below that', change: { discountText: '85' }, paid: [20_004] },
  ])('has the payments $paid when $when', async ({ change, paid }) => {
    await save({ ...opened, ...change })
    expect(paidAmounts()).toEqual(paid)
  })

  // Typing 50 raises the payment by 29_996, and that difference must carry the invoice's date
  // instead of the day of the edit.
  it("books the difference on the document's own day", async () => {
    await save({ ...opened, paidText: '50' })
    expect(getData().payments).toContainEqual(
      expect.objectContaining({ date: invoice.date, note: 'تسوية عند التعديل' }),
    )
  })

  it('is not changed by a cashier', async () => {
    await continueAs('cashier')
    await expect(save(opened)).rejects.toThrow('تعديل الفواتير المحفوظة ليس ضمن صلاحياتك.')
  })

  // The form still says that it was saved, so `saveForm` looks the invoice up before writing and
  // refuses when it is gone.
  it('is not brought back after it was deleted', async () => {
    await deleteInvoice(invoice.id)
    await expect(save(opened)).rejects.toThrow('المستند غير موجود')
    expect(getData().invoices).toEqual([])
  })
})

// Of 100, the contract's 10% leaves a claim of 90, and a typed 25% leaves 75. With tax the
// document is an ordinary sale of 105 although the switch is on, and it stays linked to the
// project.
describe('a sale opened from a project that holds 10% back', () => {
  const project = aProject()
  const other = aCustomer({ id: 'other', name: 'علي' })
  const opened = aForm({
    projectId: project.id,
    party: { id: project.customerId, name: 'سالم' },
    paymentType: 'credit',
  })

  beforeEach(() =>
    openTestBusiness({
      customers: [aCustomer(), other],
      projects: [project],
      contracts: [aContract({ retentionPct: 10 })],
    }),
  )

  it.each<{ is: string; change: Partial<InvoiceForm>; total: number }>([
    { is: 'a claim by its contract', change: {}, total: 90_000 },
    { is: 'a claim by the typed percent', change: { retentionText: '25' }, total: 75_000 },
    { is: 'an ordinary sale with the switch off', change: { claimOn: false }, total: 100_000 },
    { is: 'an ordinary sale with tax', change: { claimOn: true, taxText: '5' }, total: 105_000 },
  ])('is $is', async ({ change, total }) => {
    await save({ ...opened, ...change })
    expect(getData().invoices).toMatchObject([{ total, projectId: project.id }])
  })

  // 90 settles the claim after the 10% held back. Another line of 10 must be shown as owed
  // although he has a credit of 50, also where the stored document has no `source` to tell that it
  // is a claim. The figures alone are checked; the changed claim is not saved.
  it.each([
    { claim: 'a paid claim', fields: {} },
    { claim: 'one that an earlier version wrote', fields: { source: undefined } },
  ])(
    'takes nothing from his credit for what $claim costs more: its contract says what is',
    async ({ fields }) => {
      await save({ ...opened, paidText: '90' })
      const [invoice = anInvoice()] = getData().invoices ?? []
      const claim = formOf({ ...invoice, ...fields }, 90_000, DEFAULT_SETTINGS)
      const lines = [...claim.lines, anEditLine({ price: '10' })]
      const figures = formFigures({ ...claim, paymentType: 'credit', credit: 50_000, lines })
      expect(figures).toMatchObject({ paid: 90_000, fromCredit: 0, owed: 10_000 })
    },
  )

  // Choosing another customer outweighs the claim switch: the full 100 is billed to him, with
  // nothing held back.
  it("bills neither the project nor the project's customer once another was chosen", async () => {
    await save({ ...opened, claimOn: true, party: other })
    expect(getData().invoices).toMatchObject([{ total: 100_000, customerId: 'other' }])
    // `toHaveProperty` also finds a key whose value is undefined, so the stored invoice must lack
    // the key altogether.
    expect(getData().invoices?.[0]).not.toHaveProperty('projectId')
  })

  // Saved first as an ordinary sale, the document does carry the project. Giving it away must then
  // remove that link, where a saved sale that stays with its customer keeps it.
  it('leaves the project once the stored sale is given to another customer', async () => {
    await save({ ...opened, claimOn: false })
    const [invoice] = getData().invoices ?? []
    if (!invoice) throw new Error('Nothing was saved.')
    await save({ ...formOf(invoice, 0, DEFAULT_SETTINGS), party: other })
    expect(getData().invoices).toMatchObject([{ customerId: 'other' }])
    expect(getData().invoices?.[0]).not.toHaveProperty('projectId')
  })
})

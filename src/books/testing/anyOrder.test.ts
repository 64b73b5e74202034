/**
 * Every kind of work of a shop in any order, also refused by the server and sent again later. Whatever happened,
 * nothing may point at what is gone, no money may come from nowhere, and the accounts must agree.
 */
import fc from 'fast-check'

import { deleteProducts, undoDeleteProducts } from '@/books/catalogue/deleteProducts'
import { pointLateReferences } from '@/books/catalogue/merge/lateReferences'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveStyle } from '@/books/catalogue/styles/saveStyle'
import { clearIssuedCheque, clearReceivedCheque } from '@/books/expenses/clearCheque'
import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { saveRecurringExpense } from '@/books/expenses/schedules'
import { applyCreditToInvoices, refundCustomerCredit } from '@/books/parties/credit'
import { deleteEntry, restoreEntry } from '@/books/parties/deleteEntry'
import { addCredit, addSupplierBill, setOpeningBalance } from '@/books/parties/entries'
import { recordAdvance } from '@/books/projects/advances'
import { saveClaim } from '@/books/projects/claims'
import { recordFundBatch } from '@/books/projects/fund/batches'
import { returnFundRemainder, spendFromFund } from '@/books/projects/fund/spending'
import { issueFundStatement } from '@/books/projects/fund/statements'
import { releaseRetention } from '@/books/projects/retention'
import { deleteSiteIssue, saveSiteIssue } from '@/books/projects/siteIssues'
import { invoiceTranche, saveTranche } from '@/books/projects/tranches'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { convertQuote, duplicateInvoice } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment, restorePayment } from '@/books/sales/deletePayment'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { deletePayroll, savePayroll } from '@/books/staff/payroll'
import { adjustStock, saveCount } from '@/books/stock/adjustments'
import { deleteBatch, saveBatch } from '@/books/stock/batches'
import { deleteProduction } from '@/books/stock/deleteProduction'
import { saveProduction } from '@/books/stock/production'
import { settleCounts } from '@/books/stock/settleCounts'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { deleteWriteOff, writeOffExpired, writeOffStock } from '@/books/stock/writeOffs'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { sellAtTill } from '@/books/till/sellAtTill'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { aProject } from '@/core/projects/testing/fixtures'
import type { StoredRecord } from '@/core/records/record'
import { aCustomer, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { anEmployee } from '@/core/staff/testing/fixtures'
import { soldUnitOf } from '@/core/stock/serials'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addProduct } from '@/core/till/cartLines'
import { LedgerRefusal } from '@/core/values/refusal'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, takeRefusedWrites, writesAnswered } from '@/store/testing/testBusiness'
import { retryRefused, syncJournal } from '@/store/writes/journal'
import { trashItems } from './play'

/**
 * The phone is left out, as a line for it has to name the device: it has steps of its own below.
 * The order counts, since productAt goes by position: with all four there, pick 3 is salt and pick
 * 4 is sugar again.
 */
const PRODUCTS = ['sugar', 'cake', 'late', 'salt'] as const

/**
 * A cake is not tracked itself but takes 1 sugar by its recipe, so selling it moves the stock of
 * another product. 'late' starts untracked, and the step track turns that on and off. No device is
 * in stock, so the steps that pick from serialUnits do nothing until buyDevice has run.
 */
const BOOKS = {
  catalog: [
    aProduct({ id: 'sugar', stock: 20, costAnchor: { qty: 20, cost: 2_000 } }),
    aProduct({ id: 'salt', stock: 10, costAnchor: { qty: 10, cost: 1_000 }, costPrice: 1_000 }),
    aProduct({ id: 'cake', trackStock: false, stock: 0, recipe: aRecipe({ sugar: 1 }) }),
    aProduct({ id: 'late', trackStock: false, stock: 0 }),
    aProduct({ id: 'phone', serialized: true, stock: 0 }),
  ],
  customers: [aCustomer()],
  suppliers: [aSupplier()],
  projects: [aProject()],
  employees: [anEmployee()],
  cheques: [aCheque({ id: 'received' }), aCheque({ id: 'issued', kind: 'issued' })],
}

/** Which record, and how much of it. */
type Choice = { readonly pick: number; readonly much: number }

/**
 * The remainder lets a small number fit a list of whatever length. An empty list gives a remainder
 * of NaN, and so undefined, just as a missing list does.
 */
const picked = <Row>(rows: readonly Row[] | undefined, pick: number): Row | undefined =>
  rows?.[pick % rows.length]

const documents = (type: string) => getData().invoices?.filter((document) => document.type === type)

/** What was merged into another is offered no more. */
const productAt = (pick: number) =>
  picked(
    PRODUCTS.filter((id) => storedRow('catalog', id)),
    pick,
  )

/**
 * Once the products have been deleted, productAt gives undefined and the line names no product.
 */
const lineOf = (pick: number, qty: number) =>
  anInvoiceLine({ productId: productAt(pick), name: 'صنف', qty, unitPrice: 3_000 })

/**
 * The total follows the quantity at 2,000 a piece. The fixture's serial is taken off, so that
 * bills made from it do not share one. The caller sets the id: undefined for a new bill, or that
 * of the bill to be replaced.
 */
function bill(pick: number, qty: number) {
  const items = [aPurchaseItem({ productId: productAt(pick), qty })]
  return { ...aPurchase({ items, goodsTotal: qty * 2_000 }), serial: undefined }
}

const phoneLine = anInvoiceLine({ productId: 'phone', name: 'هاتف', qty: 1, unitPrice: 3_000 })

const TO_STAFF = { employeeId: anEmployee().id, methodId: 'cash' }

/** Each deletion leaves its undo, which the user may press much later. */
const undos: (() => Promise<unknown>)[] = []

/** Does something with the picked record, if there is one. */
async function withOne<Row>(
  rows: readonly Row[] | undefined,
  { pick }: Choice,
  work: (row: Row) => Promise<unknown>,
) {
  // Nothing to pick is no failure: the step simply does nothing, as an edit does before the first
  // sale.
  const row = picked(rows, pick)
  if (row) await work(row)
}

/**
 * The undo is kept only if the deletion went through: a rejected promise throws at the await, and
 * one that gives undefined found nothing to restore.
 */
async function removing<Deleted>(
  remove: Promise<Deleted | undefined>,
  restore: (deleted: Deleted) => Promise<unknown>,
) {
  const deleted = await remove
  if (deleted) undos.push(() => restore(deleted))
}

/**
 * The names are drawn from the keys of this table, so a new entry joins the test by being here. An
 * entry has to give back its promise, or play would switch the line back and check the books while
 * the work still runs. It gets a pick from 0 to 5 and a much from 1 to 5, and may be called in
 * whatever state the steps before it left.
 */
const WORK: Readonly<Record<string, (choice: Choice) => Promise<unknown>>> = {
  // With pick 0 and much 2 this sells 2 sugar and 1 cake for 9,000 with 2,000 paid. As long as the
  // recipe stands, 3 sugar leave the shelf. A much of 3 pays nothing, so the sale is wholly on
  // credit.
  sell: ({ pick, much }) =>
    saveInvoice(
      anInvoiceInput({ items: [lineOf(pick, much), lineOf(pick + 1, 1)], initialPaid: (much % 3) * 1_000 }),
    ),
  // The spread keeps the id, so the sale is replaced. It comes out with one line, whatever it had
  // before, which also changes what later returns can point at.
  editSale: (choice) =>
    withOne(documents('sale'), choice, (sale) =>
      saveInvoice({ ...sale, items: [lineOf(choice.pick, choice.much)], paidInAll: choice.much * 500 }),
    ),
  // The style keeps its given id, so a later step with another much saves the same shirt with
  // fewer or more sizes: 1 gives S alone, 3 and above give all three.
  sizes: ({ much }) =>
    saveStyle({
      name: 'قميص',
      givenId: 'shirt',
      sizes: ['S', 'M', 'L'].slice(0, much),
      colours: [],
      price: 1,
    }),
  quote: ({ pick, much }) => saveInvoice(anInvoiceInput({ type: 'quote', items: [lineOf(pick, much)] })),
  // Two calls at once, as by a double press: the second starts before the first has ended.
  convert: (choice) =>
    withOne(documents('quote'), choice, ({ id }) => Promise.all([convertQuote(id), convertQuote(id)])),
  copy: (choice) => withOne(documents('sale'), choice, ({ id }) => duplicateInvoice(id)),
  void: (choice) => withOne(documents('sale'), choice, ({ id }) => voidSale(id, 'خطأ')),
  // An odd much returns from the second line, which a sale no longer has after editSale. The cash
  // given back is 0, 1,000 or 2,000, so it can be less than the 3,000 that a piece was sold for.
  takeBack: (choice) =>
    withOne(documents('sale'), choice, (sale) =>
      createCustomerReturn(sale, {
        allocations: [{ invoiceId: sale.id, lineIndex: choice.much % 2, qty: 1 }],
        refundCash: (choice.much % 3) * 1_000,
      }),
    ),
  // The cart gets a product made by the fixture with the picked id, not the stored row, so its
  // details may differ from the catalogue. The tenders are not worked out from the total either.
  ringUp: ({ pick, much }) =>
    sellAtTill({
      cart: {
        customerId: 'customer-1',
        lines: addProduct([], aProduct({ id: productAt(pick) }), much).lines,
        discount: { mode: 'amount', value: 500 },
      },
      tenders: [
        { method: 'card', amount: 1_000 },
        { method: 'cash', amount: much * 1_000 },
      ],
      taxRate: 0,
    }),
  // As pick chooses the sale, much chooses the product that goes out and its price. Against a line
  // sold at 3,000, a much of 1 leaves 1,500 to the customer, 2 comes out even and 5 asks 4,500
  // more.
  exchange: (choice) =>
    withOne(documents('sale'), choice, ({ id: saleId }) =>
      exchangeAtTill({
        saleId,
        back: [{ lineIndex: 0, qty: 1 }],
        out: [{ productId: productAt(choice.much) ?? '', qty: 1, unitPrice: choice.much * 1_500 }],
        method: choice.pick % 2 ? 'card' : undefined,
        keepCredit: choice.much % 2 === 0,
      }),
    ),
  // At 3,000 a piece and 10 percent retained, a claim of one piece holds back 300. The next step
  // asks for 100 to 500, so it can ask for more than is held, or come before there is a claim.
  claim: ({ much }) =>
    saveClaim(anInvoiceInput({ items: [lineOf(0, much)] }), {
      project: aProject(),
      retentionPct: 10,
      recoveryPct: 20,
    }),
  releaseRetention: ({ much }) => releaseRetention({ project: aProject(), amount: much * 100 }),
  // The fund steps come in whatever order they are drawn, so money may be spent or returned before
  // a batch of it was taken in.
  takeFundMoney: ({ much }) => recordFundBatch({ project: aProject(), amount: much * 2_000 }),
  spendFund: ({ much }) => spendFromFund({ project: aProject(), amount: much * 1_000, method: 'cash' }),
  issueFundStatement: () => issueFundStatement({ project: aProject() }),
  returnFundMoney: ({ much }) => returnFundRemainder({ project: aProject(), amount: much * 500 }),
  takeProjectAdvance: ({ much }) =>
    recordAdvance({ project: aProject(), amount: much * 1_000, method: 'cash' }),
  // The tranche has to be saved first, as the invoice is made from the id that saving gives.
  billTranche: async ({ much }) => {
    const project = aProject()
    const id = await saveTranche({ projectId: project.id, label: 'دفعة', amount: much * 5_000 })
    return invoiceTranche({ id }, project)
  },
  pay: (choice) => withOne(documents('sale'), choice, ({ id }) => addPayment(id, choice.much * 500)),
  collect: ({ much }) => payCustomerAccount('customer-1', much * 3_000),
  takeAdvance: () => addCredit('customer', 'customer-1', -5_000),
  spendCredit: () => applyCreditToInvoices('customer-1'),
  refundCredit: ({ much }) => refundCustomerCredit('customer-1', much * 1_000),
  // From 0 to 4,000: a much of 1 sets the opening balance back to nothing.
  openAccount: ({ much }) => setOpeningBalance('customer', 'customer-1', (much - 1) * 1_000),
  // The cheque handed over is the fixture and not the stored row, so a second call comes with the
  // cheque as it was at the start, like a screen that was left open.
  cashCheque: () =>
    clearReceivedCheque(aCheque({ id: 'received' }), {
      partyId: 'customer-1',
      amount: 10_000,
      method: 'cash',
    }),
  payByCheque: () =>
    clearIssuedCheque(aCheque({ id: 'issued' }), { partyId: 'supplier-1', amount: 10_000, method: 'cash' }),
  takeBill: ({ pick, much }) =>
    addSupplierBill('supplier-1', much * 1_000, '2024-05-07', '', {}, undefined, {
      billKind: pick % 2 ? 'goods' : 'expense',
    }),
  buy: ({ pick, much }) => savePurchase({ ...bill(pick, much), id: undefined }),
  buyForSite: ({ pick, much }) =>
    savePurchase({ ...bill(pick, much), id: undefined, projectId: aProject().id, delivery: 'site' }),
  // The serial is made of pick and much, as SN23 for 2 and 3. The same pair drawn again brings in
  // a number that is known already, whether that device is still here or has left.
  buyDevice: ({ pick, much }) =>
    savePurchase({
      ...aPurchase({ items: [aPurchaseItem({ productId: 'phone', qty: 1 })], goodsTotal: 2_000 }),
      id: undefined,
      serial: undefined,
      received: [{ productId: 'phone', entries: [{ serial: `SN${pick}${much}` }] }],
    }),
  // The units are not filtered by where they are, so this step and the two after it may pick a
  // device that was sold, sent back or written off before.
  sellDevice: (choice) =>
    withOne(getData().serialUnits, choice, (unit) =>
      saveInvoice(anInvoiceInput({ items: [{ ...phoneLine, units: [soldUnitOf(unit)] }] })),
    ),
  sendDeviceBack: (choice) =>
    withOne(getData().serialUnits, choice, (unit) =>
      savePurchaseReturn({
        date: '2024-05-07',
        supplierId: 'supplier-1',
        items: [{ ...aPurchaseItem({ productId: 'phone', qty: 1 }), units: [soldUnitOf(unit)] }],
      }),
    ),
  writeDeviceOff: (choice) =>
    withOne(getData().serialUnits, choice, (unit) =>
      writeOffStock({ productId: 'phone', qty: 1, kind: 'damaged', units: [soldUnitOf(unit)] }),
    ),
  // Since pick chooses the purchase, much serves for both product and quantity. A bill that
  // brought in a device gets ordinary goods in place of it.
  editPurchase: (choice) =>
    withOne(getData().purchases, choice, ({ id }) => savePurchase({ ...bill(choice.much, choice.much), id })),
  sendBack: ({ much: qty }) =>
    savePurchaseReturn({
      date: '2024-05-07',
      supplierId: 'supplier-1',
      items: [{ ...aPurchaseItem({ qty }), productId: 'sugar' }],
    }),
  moveToSite: ({ pick, much: qty }) =>
    saveSiteIssue({
      projectId: aProject().id,
      direction: pick % 2 ? 'out' : 'back',
      lines: [{ productId: 'sugar', qty }],
    }),
  produce: ({ much: qty }) => saveProduction({ productId: 'cake', qty }),
  // An even pick tracks the product and an odd one stops it. A stock is given for a much of 3 or
  // more, and otherwise left unsaid, so tracking starts both with and without a count.
  track: ({ pick, much }) =>
    saveProduct(
      { id: 'late', name: 'صنف', trackStock: pick % 2 === 0, stock: much > 2 ? much : undefined },
      'جرد',
      { categoryName: `رف ${pick}` },
    ),
  // One part in 160 is 0.00625, finer than the thousandth that quantities are rounded to, so
  // stocks get remainders that a rounded figure does not show. With all four products there, pick
  // 1 names the cake in its own recipe.
  cook: (choice) =>
    withOne(
      getData().catalog?.filter(({ id }) => id === 'cake'),
      choice,
      ({ id, name }) =>
        saveProduct({ id, name, recipe: aRecipe({ [productAt(choice.pick) ?? '']: choice.much / 160 }) }),
    ),
  // Picks from the whole catalogue, so the phone and the sizes of the shirt get new costs too.
  reprice: ({ pick, much }) =>
    withOne(getData().catalog, { pick, much }, ({ id, name }) =>
      saveProduct({ id, name, costPrice: much * 1_000 }),
    ),
  deleteProduct: ({ pick }) => removing(deleteProducts([productAt(pick) ?? '']), undoDeleteProducts),
  // Odd keeps sugar and even keeps salt. Steps that name sugar outright, such as adjust and
  // writeOff, may from then on aim at a product that was merged away.
  merge: ({ pick }) => (pick % 2 ? mergeProducts('sugar', 'salt') : mergeProducts('salt', 'sugar')),
  // From -2 to 2, with 0 for a much of 3.
  adjust: ({ much }) => adjustStock('sugar', much - 3),
  // An odd pick dates the goods 2024 and an even one 2099, so that writeOffExpired finds batches
  // to empty and batches to leave.
  dateGoods: ({ pick, much }) =>
    saveBatch({ productId: 'sugar', expiresAt: `20${pick % 2 ? 24 : 99}-01-0${much}`, opening: much }),
  undateGoods: (choice) => withOne(getData().batches, choice, ({ id }) => deleteBatch(id)),
  writeOffExpired: () => writeOffExpired(),
  /** Approved some sales after the shelf was counted. */
  count: ({ pick, much }) =>
    saveCount([{ productId: productAt(pick) ?? '', counted: much, goodsThen: much + 1 }]),
  writeOff: ({ much: qty }) => writeOffStock({ productId: 'sugar', qty, kind: 'damaged' }),

  // The type is not looked at: quotes, returns and claims are deleted here as well as sales.
  deleteDocument: (choice) =>
    withOne(getData().invoices, choice, ({ id }) => removing(deleteInvoice(id), restoreInvoice)),
  deletePayment: (choice) =>
    withOne(getData().payments, choice, ({ id }) => removing(deletePayment(id), restorePayment)),
  deleteEntry: (choice) =>
    withOne(
      getData().entries?.filter(({ returnId }) => !returnId),
      choice,
      ({ id }) => removing(deleteEntry(id), restoreEntry),
    ),
  // Competes with payByCheque and spendMonthly for the one issued cheque. It may have been cleared
  // by another step, or be free again after a deletion.
  spendByCheque: ({ much }) =>
    saveExpense({ ...anExpense({ amount: much * 1_000 }), id: undefined }, { chequeId: 'issued' }),
  spendMonthly: ({ pick, much }) =>
    saveRecurringExpense(
      anExpenseSchedule({ id: `rent-${pick}`, amount: much * 1_000 }),
      anExpense({ amount: much * 1_000 }),
      { chequeId: 'issued' },
    ),
  deleteExpense: (choice) =>
    withOne(getData().expenses, choice, ({ id }) => removing(deleteExpense(id), restoreExpense)),
  // A payment of a group is voided with its whole group, one without a group by itself.
  voidReceipt: (choice) =>
    withOne(getData().payments, choice, ({ id: paymentId, groupId }) =>
      voidMoneyRecord(groupId ? { kind: 'group', groupId } : { kind: 'payment', paymentId }),
    ),
  lendToStaff: ({ much }) => savePayroll({ ...TO_STAFF, kind: 'advance', amount: much * 1_000 }),
  // The deduction goes up to 2,500 and does not follow the salary: pick 5 with a much of 1 deducts
  // 2,500 from 1,000.
  paySalary: ({ pick, much }) =>
    savePayroll({ ...TO_STAFF, kind: 'salary', amount: much * 1_000, deducted: pick * 500 }),
  deletePayroll: (choice) =>
    withOne(getData().payroll, choice, ({ id }) => removing(deletePayroll(id), savePayroll)),
  deletePurchase: (choice) => withOne(getData().purchases, choice, ({ id }) => deletePurchase(id)),
  deleteSendingBack: (choice) =>
    withOne(getData().purchaseReturns, choice, ({ id }) => deletePurchaseReturn(id)),
  deleteSiteIssue: (choice) => withOne(getData().siteIssues, choice, ({ id }) => deleteSiteIssue(id)),
  // What a production moved goes through the production, so that it is not taken apart by halves.
  // Other moves go to deleteWriteOff, which leaves alone what is no write-off.
  deleteMove: (choice) =>
    withOne(getData().stockMoves, choice, ({ id, productionId }) =>
      productionId ? deleteProduction(productionId) : deleteWriteOff(id),
    ),
  // The newest undo comes first, and it is off the list before it runs: one that is refused is not
  // tried again.
  undo: async () => undos.pop()?.(),
  restore: async (choice) => withOne(await trashItems(), choice, (item) => restoreTrash([item])),
  restoreAll: async () => restoreTrash(await trashItems()),
}

/**
 * About one step in ten meets a server that refuses. When fast-check shrinks a failing run the
 * digit goes towards 0, so a refusal stays in the example only if the failure needs it. 'retry' is
 * added by hand, as it has no entry in WORK and play handles it itself.
 */
const aStep = fc.record(
  {
    name: fc.constantFrom(...Object.keys(WORK), 'retry'),
    pick: fc.nat(5),
    much: fc.integer({ min: 1, max: 5 }),
    isRefused: fc.nat(9).map((digit) => digit === 9),
  },
  { noNullPrototype: true },
)

async function play({
  name,
  isRefused,
  ...choice
}: typeof aStep extends fc.Arbitrary<infer Step> ? Step : never) {
  if (name === 'retry') {
    // The list is copied before it is turned round, as reverse works in place and a retry may
    // change what is still refused. They are sent one after another, and the step ends once the
    // writes have been answered.
    for (const { id } of [...syncJournal().refused].reverse()) await retryRefused(id)
    return writesAnswered()
  }
  // The line has to be set before the work starts, so that its writes meet the refusal.
  if (isRefused) await setDatabaseLine({ state: 'refusing' })
  try {
    await WORK[name]?.(choice)
  } catch (error) {
    // A refusal by the rules of the books is a proper outcome of a random step, and the checks
    // that follow still apply. Another kind of error fails the run.
    if (!(error instanceof LedgerRefusal)) throw error
  }
  if (!isRefused) return
  // The refused writes are taken in while the line still refuses. Made reachable first, the server
  // could accept what this step means to have refused.
  await takeRefusedWrites()
  await setDatabaseLine({ state: 'reachable' })
  // What was refused has been taken back already.
  undos.length = 0
}

async function expectSoundBooks(): Promise<void> {
  const {
    payments = [],
    entries = [],
    expenses = [],
    invoices = [],
    stockMoves = [],
    cheques = [],
  } = getData()
  // One set for four kinds of record, since the paymentId of a cleared cheque may lead to a
  // payment, an entry or an expense.
  const ids = new Set([...payments, ...entries, ...expenses, ...invoices].map(({ id }: StoredRecord) => id))
  // Spending credit leaves a payment and an entry under one batchId. Either without the other
  // would make money or lose it.
  const isPaired = (batchId?: string) =>
    [payments, entries].every((rows) => rows.some((row) => row.batchId === batchId))
  // Money that came of a cheque is known by its id: for the cheque 'received' it starts with
  // 'received-paid'.
  const isMoneyOf =
    ({ id }: StoredRecord) =>
    // What was paid from credit in the same moment is none of its money.
    (row: StoredRecord & { readonly batchId?: string }) =>
      row.id.startsWith(`${id}-paid`) && !row.batchId

  // The offending records are gathered in one object and compared with empty lists, so a failure
  // shows the rows themselves, and those of the five rules together.
  expect({
    paymentsWithoutDocument: payments.filter(({ invoiceId }) => !ids.has(invoiceId)),
    movesWithoutDocument: stockMoves.filter(({ invoiceId }) => invoiceId && !ids.has(invoiceId)),
    halvesOfSpentCredit: [...payments, ...entries].filter(({ batchId }) => batchId && !isPaired(batchId)),
    clearedByNothing: cheques.filter(
      ({ status, paymentId = '' }) => status === 'cleared' && !ids.has(paymentId),
    ),
    pendingBesideTheirMoney: cheques.filter(
      (cheque) =>
        cheque.status === 'pending' && [...payments, ...entries, ...expenses].some(isMoneyOf(cheque)),
    ),
  }).toEqual({
    paymentsWithoutDocument: [],
    movesWithoutDocument: [],
    halvesOfSpentCredit: [],
    clearedByNothing: [],
    pendingBesideTheirMoney: [],
  })
  await expectStockToHold()
}

// A failing run is shrunk to a shorter list of steps that still fails. The size 'max' lets the
// lists really grow towards 30 steps, where the default would keep them shorter.
it('keeps the books sound', () =>
  fc.assert(
    fc.asyncProperty(fc.array(aStep, { maxLength: 30, size: 'max' }), async (steps) => {
      // The undos live outside the run, so those of the run before would otherwise act on records
      // that this business does not have.
      undos.length = 0
      await openTestBusiness(BOOKS)
      for (const step of steps) {
        await play(step)
        // Late references are pointed at the kept product and the counts settled before the books
        // are checked, as work sent again by retry may arrive after a merge or a count.
        await pointLateReferences()
        const settled = await settleCounts()
        // On one phone, only what was refused at first can come later than a count.
        if (!steps.some(({ isRefused }) => isRefused)) expect(settled).toBe(0)
        // Checked after each step and not just at the end, so that a fault shows at the step that
        // caused it and cannot be hidden by a later one.
        await expectSoundBooks()
      }
    }),
    { numRuns: 60 },
  ))

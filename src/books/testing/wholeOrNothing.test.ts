/**
 * Every operation that writes more than one record: cut off after each of its writes, as by an empty battery, and
 * done by each role on what others have written.
 */

import { saveManualEntry } from '@/books/accounting/manualEntries'
import {
  type DeletedProducts,
  deleteProduct,
  deleteProducts,
  undoDeleteProducts,
} from '@/books/catalogue/deleteProducts'
import { pointLateReferences } from '@/books/catalogue/merge/lateReferences'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { newProducts } from '@/books/catalogue/newProducts'
import { deletePromotion } from '@/books/catalogue/promotions'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveStyle } from '@/books/catalogue/styles/saveStyle'
import { clearIssuedCheque, clearReceivedCheque } from '@/books/expenses/clearCheque'
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { saveRecurringExpense } from '@/books/expenses/schedules'
import { placeDeliveryOrder } from '@/books/food/deliveries'
import { deleteCheque } from '@/books/money/cheques'
import { deleteTransfer } from '@/books/money/transfers'
import { deleteClosing, issueClosingNumber } from '@/books/parties/closings'
import { applyCreditToInvoices } from '@/books/parties/credit'
import { deleteCustomer } from '@/books/parties/customers'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { addExchangeDifferences, addSupplierBill } from '@/books/parties/entries'
import { addSupplier, deleteSupplier } from '@/books/parties/suppliers'
import { recordAdvance } from '@/books/projects/advances'
import { saveClaim } from '@/books/projects/claims'
import { saveCustody } from '@/books/projects/custody/custodies'
import { feedCustody, spendFromCustody } from '@/books/projects/custody/custodyMoney'
import { recordFundBatch } from '@/books/projects/fund/batches'
import { spendFromFund } from '@/books/projects/fund/spending'
import { issueFundStatement } from '@/books/projects/fund/statements'
import { deleteProject, saveProject } from '@/books/projects/projects'
import { releaseRetention } from '@/books/projects/retention'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { saveSubClaim } from '@/books/projects/subcontracts/subClaims'
import { saveSubcontract } from '@/books/projects/subcontracts/subcontracts'
import { paySubAdvance, releaseSubRetention } from '@/books/projects/subcontracts/subPayments'
import { invoiceTranche } from '@/books/projects/tranches'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { payCustomerAccount, settleCustomerDebt } from '@/books/sales/collect'
import { convertQuote } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { deleteSaleTag, saveSaleTags } from '@/books/sales/marks'
import { movePayment } from '@/books/sales/movePayment'
import { runDueRecurring } from '@/books/sales/runDueRecurring'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { issueGroupReceipt } from '@/books/sales/voucherNumbers'
import { addManualDay } from '@/books/staff/attendance/manualPunches'
import { saveSchedule } from '@/books/staff/attendance/schedules'
import { saveEmployee } from '@/books/staff/employees'
import { deletePayroll } from '@/books/staff/payroll'
import { saveCount } from '@/books/stock/adjustments'
import { saveProduction } from '@/books/stock/production'
import { deleteUnit, editUnit, receiveUnits } from '@/books/stock/serialUnits'
import { writeOffExpired } from '@/books/stock/writeOffs'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { handoverDriver } from '@/books/till/handover'
import { sellAtTill } from '@/books/till/sellAtTill'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { COLLECTIONS } from '@/core/books'
import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { anExpenseSchedule, aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { aCheque, anExpense, aTransfer } from '@/core/money/testing/fixtures'
import { aProject, aSubcontract, aTranche } from '@/core/projects/testing/fixtures'
import type { InvoiceRecord } from '@/core/sales/invoice'
import {
  aClosing,
  aCustomer,
  anInvoice,
  aPartyEntry,
  aPayment,
  aSupplier,
} from '@/core/sales/testing/fixtures'
import { anEmployee, aPayrollEntry } from '@/core/staff/testing/fixtures'
import { standardSchedule } from '@/core/staff/workSchedules'
import {
  aBatch,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
  aSerialUnit,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { LedgerRefusal } from '@/core/values/refusal'
import * as database from '@/platform/database/database'
import { getData, storedRow } from '@/store/state/snapshot'
import {
  continueAs,
  openTestBusiness,
  type Seed,
  seed,
  takeRefusedWrites,
} from '@/store/testing/testBusiness'
import { requireUid } from '@/store/writes/paths'
import { trashItems } from './play'

/**
 * One line of sale shared by the seeded sale, the quote and several operations: 2 at 3,000, so
 * 6,000. Its product has to stay in the seeded catalogue, since the operations on it also touch
 * its stock.
 */
const sugar = { productId: 'sugar', name: 'سكر', qty: 2, unitPrice: 3_000 }

/**
 * The same goods as a line of a cart. In the sale at the till, 5 percent off 6,000 leaves 5,700;
 * the tenders of 1,000 and 500 cover 1,500, and 4,200 is left for the seeded credit of 5,000.
 */
const cartLine = { key: 'line', name: 'سكر', productId: 'sugar', qty: 2, unitPrice: 3_000, cost: 2_000 }

/** A little of everything, tied together. */
const BOOKS: Seed = {
  catalog: [
    aProduct({ id: 'sugar', stock: 20, costAnchor: { qty: 22, cost: 2_000 } }),
    aProduct({ id: 'salt', stock: 4, costAnchor: { qty: 4, cost: 2_000 } }),
    aProduct({ id: 'cake', stock: 0, trackStock: false, recipe: aRecipe({ sugar: 1 }) }),
    aProduct({ id: 'phone', serialized: true, stock: 2 }),
  ],
  promotions: [aPromotion()],
  serialUnits: [aSerialUnit({ productId: 'phone' })],
  batches: [aBatch({ productId: 'sugar', opening: 5, expiresAt: '2024-01-01' })],
  customers: [aCustomer()],
  suppliers: [aSupplier()],
  invoices: [
    anInvoice({ id: 'sale', items: [sugar], tags: ['vip'] }),
    anInvoice({ id: 'owed', number: '2', total: 9_000 }),
    anInvoice({ id: 'quote', number: 'Q-3', type: 'quote', items: [sugar] }),
  ],
  stockMoves: [aStockMove({ id: 'sale-0', productId: 'sugar', invoiceId: 'sale', qty: -2 })],
  payments: [
    aPayment({ id: 'cashed', invoiceId: 'sale', amount: 4_000, groupId: 'receipt' }),
    aPayment({ id: 'more', invoiceId: 'sale', amount: 1_000, groupId: 'receipt', method: 'card' }),
  ],
  entries: [
    aPartyEntry({ id: 'credit', amount: -5_000 }),
    aPartyEntry({ id: 'bill', party: 'supplier', kind: 'bill' }),
  ],
  cheques: [
    aCheque({ id: 'cheque', status: 'cleared', paymentId: 'cashed' }),
    aCheque({ id: 'pending', partyId: 'customer-1' }),
  ],
  expenses: [anExpense({ payoutNumber: 4 })],
  transfers: [aTransfer({ payoutNumber: 5 })],
  closings: [aClosing()],
  employees: [anEmployee()],
  payroll: [aPayrollEntry()],
  projects: [aProject()],
  tranches: [aTranche()],
  recurring: [aRecurringInvoice()],
}

/** Whoever may not do it is refused before anything is written. */
async function unlessRefused(work: Promise<unknown>) {
  // Work that succeeds passes as well. Any other error fails the expectation, and that failure
  // rejects in its turn, so a cut-off in the middle is not mistaken for a refusal. The test by
  // role needs this wrapper, because it does not catch what an operation throws.
  await work.catch((error) => expect(error).toBeInstanceOf(LedgerRefusal))
}

/**
 * Serves both as an operation and as the preparation for restoring a merged product, so both cases
 * start from the same merge.
 */
const mergeSugar = () => unlessRefused(mergeProducts('salt', 'sugar'))

/**
 * The case that edits it asks for M, L and XL instead of S and M. One save thus has to drop a
 * size, keep one and add two, which is where a half-done write would show.
 */
const SHIRT = { name: 'قميص', sizes: ['S', 'M'], colours: [], price: 50_000 }

/**
 * Names a customer, as a received cheque needs. The case of the issued cheque replaces partyId
 * with the supplier and keeps the sum and the method.
 */
const PARTY = { partyId: 'customer-1', amount: 10_000, method: 'cash' }

/**
 * The fixture's id is taken away so that savePurchase treats it as a new purchase. The seed holds
 * no purchases, which is why the case of deletePurchase may take the first one it finds.
 */
const purchase = { ...aPurchase({ items: [aPurchaseItem({ productId: 'sugar', qty: 3 })] }), id: undefined }

/**
 * Carries what deleteProducts gave from the preparation to the undo. The preparation runs again
 * after every opening of the books, so the undo gets the deletion made in the present books and
 * not one from an earlier round.
 */
let deletion: DeletedProducts

/**
 * Gives a statement of the fund something to list. The batch of 3,000 that later pays the
 * statement is larger than these 2,000, so the two sums do not simply cancel out.
 */
const spendOnProject = () => spendFromFund({ project: aProject(), amount: 2_000, method: 'cash' })

/**
 * An advance of 10 percent on 10,000 is 1,000, the sum that the cases pay with paySubAdvance.
 * Change one and the other has to follow.
 */
const subcontract = aSubcontract({ value: 10_000, advance: { pct: 10 } })

/**
 * The default lets it stand directly as a preparation, which is called without arguments. The case
 * with a new subcontractor passes fields that override the supplier of the contract.
 */
const signSubcontract = (fields: object = {}) => saveSubcontract({ ...subcontract, ...fields })

/**
 * The id of the cart is also the id of the order: the handover asks for 'o1' and 'o2' by the names
 * given here. The buyer has a name and an address but no customer id.
 */
const placeDelivery = (id: string) =>
  placeDeliveryOrder({
    cart: { ...EMPTY_CART, id, lines: [cartLine] },
    name: 'جديد',
    address: { text: 'السراج' },
  })

/**
 * The order and the names matter: the lists of refusals further down repeat these names in this
 * order, so a case that is renamed or moved has to be changed there too. Both run and prepare are
 * called many times, each time on freshly opened books, and must not depend on an earlier call.
 * What prepare writes belongs to the starting point and is not cut off. An operation that changes
 * nothing fails its test.
 */
const OPERATIONS: readonly [name: string, run: () => Promise<unknown>, prepare?: () => Promise<unknown>][] = [
  [
    'a new sale to a new customer, paid in part',
    () =>
      saveInvoice(
        anInvoiceInput({ items: [sugar], customerId: undefined, customerName: 'جديد', initialPaid: 1_000 }),
      ),
  ],
  [
    'a sale that spends credit',
    () => saveInvoice(anInvoiceInput({ items: [sugar], customerId: 'customer-1' })),
  ],
  [
    'an edited sale whose payments give way',
    () =>
      saveInvoice({
        ...(storedRow('invoices', 'sale') as InvoiceRecord),
        items: [{ ...sugar, qty: 1 }],
        paidInAll: 500,
      }),
  ],
  ['deleteInvoice', () => deleteInvoice('sale')],
  ['restoring a sale', async () => restoreTrash(await trashItems()), () => deleteInvoice('sale')],
  ['mergeProducts', () => mergeSugar()],
  ['restoring a merged product', async () => restoreTrash(await trashItems()), mergeSugar],
  ['deletePayment', () => deletePayment('cashed')],
  ['payCustomerAccount', () => payCustomerAccount('customer-1', 14_000)],
  ['settleCustomerDebt', () => settleCustomerDebt(['sale', 'owed'], 7_000)],
  ['applyCreditToInvoices', () => applyCreditToInvoices('customer-1')],
  ['convertQuote', () => convertQuote('quote')],
  ['voidSale', () => voidSale('sale', 'خطأ')],
  [
    'createCustomerReturn',
    () =>
      createCustomerReturn(anInvoice(), {
        allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 1 }],
        refundCash: 1_000,
      }),
  ],
  [
    'sellAtTill, paid in two ways and from credit',
    () =>
      sellAtTill({
        cart: {
          id: 'new',
          lines: [cartLine],
          discount: { mode: 'percent', value: 5 },
          customerId: 'customer-1',
        },
        tenders: [
          { method: 'card', amount: 1_000 },
          { method: 'cash', amount: 500 },
        ],
        taxRate: 0,
      }),
  ],
  [
    'exchangeAtTill',
    () =>
      exchangeAtTill({
        id: 'back',
        saleId: 'sale',
        back: [{ lineIndex: 0, qty: 1 }],
        out: [{ productId: 'salt', qty: 1, unitPrice: 9_000 }],
        method: 'card',
      }),
  ],
  ['placeDeliveryOrder', () => placeDelivery('o1')],
  [
    'handoverDriver, with money missing',
    () =>
      handoverDriver({
        driver: { id: 'm:driver', name: 'علي' },
        orderIds: ['o1', 'o2'],
        counted: 1_000,
        shortfallAs: 'expense',
      }),
    async () => {
      // Both orders have to exist before the handover that lists them. Each holds goods for 6,000,
      // so 12,000 stands against the 1,000 counted, and the difference gives the shortfall that is
      // to be written as an expense.
      await placeDelivery('o1')
      await placeDelivery('o2')
    },
  ],
  ['issueGroupReceipt', () => issueGroupReceipt('receipt')],
  ['voidMoneyRecord', () => voidMoneyRecord({ kind: 'group', groupId: 'receipt' })],
  [
    'movePayment',
    () => movePayment({ kind: 'group', groupId: 'mistaken' }, 'customer-2'),
    () =>
      seed({
        customers: [aCustomer({ id: 'customer-2' })],
        payments: [
          aPayment({
            id: 'mistaken',
            amount: 2_000,
            invoiceId: 'owed',
            groupId: 'mistaken',
            createdBy: 'another',
          }),
        ],
      }),
  ],
  ['runDueRecurring', () => runDueRecurring('2025-01-05')],
  ['savePurchase', () => savePurchase(purchase)],
  [
    'a purchase of devices from a new supplier',
    () =>
      savePurchase({
        ...purchase,
        supplierId: 'new',
        isNewSupplier: true,
        items: [aPurchaseItem({ productId: 'phone', qty: 2 })],
        received: [{ productId: 'phone', entries: [{ serial: 'SN01' }, { serial: 'SN02' }] }],
      }),
  ],
  ['receiveUnits', () => receiveUnits({ productId: 'phone', entries: [{ serial: 'SN01' }] })],
  ['editUnit', () => editUnit('unit', { serial: 'SN01' })],
  ['deleteUnit', () => deleteUnit('unit')],
  ['deletePurchase', () => deletePurchase(getData().purchases?.[0]?.id ?? ''), () => savePurchase(purchase)],
  [
    'restoring a purchase',
    async () => restoreTrash(await trashItems()),
    async () => deletePurchase(await savePurchase(purchase)),
  ],
  [
    'restoring the bill since which goods were counted',
    async () => restoreTrash(await trashItems()),
    async () => {
      // Saved with a name and no stock, unlike the seeded sugar with its 20, so that the bill
      // below can be the one from which its goods are counted.
      await saveProduct({ id: 'tea', name: 'شاي' })
      const items = [aPurchaseItem({ productId: 'tea', qty: 3 })]
      // savePurchase gives the id that deletePurchase takes. The bill ends in the trash, and the
      // operation then restores whatever the trash holds.
      await deletePurchase(await savePurchase({ ...purchase, items, newProducts: newProducts([]) }))
    },
  ],
  [
    'savePurchaseReturn',
    () =>
      savePurchaseReturn({
        date: '2024-05-07',
        supplierId: 'supplier-1',
        items: [{ productId: 'sugar', name: 'سكر', qty: 1, unitCost: 2_000 }],
      }),
  ],
  ['saveProduct with another stock', () => saveProduct({ id: 'sugar', name: 'سكر', stock: 25 })],
  [
    'saveProduct in a new category',
    () => saveProduct({ id: 'sugar', name: 'سكر' }, undefined, { categoryName: 'بقالة' }),
  ],
  ['deleteProducts', () => deleteProducts(['sugar'])],
  [
    'undoDeleteProducts',
    () => undoDeleteProducts(deletion),
    async () => {
      // Kept outside the closure because the operation is a separate function and reads the
      // variable when it runs.
      deletion = await deleteProducts(['sugar'])
    },
  ],
  ['deleteProduct', () => deleteProduct('cake')],
  ['deletePromotion', () => deletePromotion('promotion')],
  [
    'saveCount',
    () =>
      saveCount([
        { productId: 'sugar', counted: 18 },
        { productId: 'salt', counted: 5 },
      ]),
  ],
  [
    'saveStyle with another size',
    () => saveStyle({ ...SHIRT, id: 'shirt', sizes: ['M', 'L', 'XL'] }),
    () => saveStyle({ ...SHIRT, givenId: 'shirt' }),
  ],
  ['saveProduction', () => saveProduction({ productId: 'cake', qty: 2 })],
  ['writeOffExpired', () => writeOffExpired()],
  ['saveExpense', () => saveExpense(anExpense({ id: 'new' }))],
  ['saveExpense by a cheque', () => saveExpense(anExpense({ id: 'new' }), { chequeId: 'pending' })],
  [
    'saveRecurringExpense',
    () => saveRecurringExpense(anExpenseSchedule(), anExpense(), { chequeId: 'pending' }),
  ],
  ['deleteExpense', () => deleteExpense('expense-1')],
  ['clearReceivedCheque', () => clearReceivedCheque(aCheque({ id: 'pending' }), PARTY)],
  [
    'clearIssuedCheque',
    () => clearIssuedCheque(aCheque({ id: 'pending' }), { ...PARTY, partyId: 'supplier-1' }),
  ],
  ['deleteCheque', () => deleteCheque('pending')],
  ['deleteTransfer', () => deleteTransfer('transfer-1')],
  ['deleteEntry', () => deleteEntry('credit')],
  ['deleteCustomer', () => deleteCustomer('customer-1'), () => deleteProject(aProject().id)],
  ['addSupplier', () => addSupplier({ id: 'new', name: 'النور', opening: 5_000 })],
  [
    'addSupplierBill',
    () => addSupplierBill('supplier-1', 5_000, '2024-05-07', '', {}, undefined, { billKind: 'expense' }),
  ],
  [
    'addExchangeDifferences',
    () =>
      addExchangeDifferences('supplier-1', [
        { currency: 'EUR', amount: -5 },
        { currency: 'USD', amount: 5 },
      ]),
  ],
  ['deleteSupplier', () => deleteSupplier('supplier-1')],
  ['deleteClosing', () => deleteClosing('closing-1')],
  ['issueClosingNumber', () => issueClosingNumber('closing-1')],
  [
    'saveEmployee with private details',
    () => unlessRefused(saveEmployee({ ...anEmployee(), nationalId: '119' })),
  ],
  ['deletePayroll', () => deletePayroll(aPayrollEntry().id)],
  ['saveManualEntry', () => saveManualEntry({ number: '', date: '2024-05-07', memo: '', lines: [] })],
  [
    'saveClaim',
    () =>
      saveClaim(anInvoiceInput({ items: [{ ...sugar, productId: undefined }] }), {
        project: aProject(),
        retentionPct: 10,
      }),
  ],
  [
    'recordAdvance',
    () => recordAdvance({ project: aProject(), amount: 3_000, method: 'cash', trancheId: aTranche().id }),
  ],
  [
    'releaseRetention',
    () => releaseRetention({ project: aProject(), amount: 300 }),
    () => saveClaim(anInvoiceInput(), { project: aProject(), retentionPct: 10 }),
  ],
  [
    'saveSiteIssue',
    () =>
      saveSiteIssue({ projectId: aProject().id, direction: 'out', lines: [{ productId: 'sugar', qty: 1 }] }),
  ],
  [
    'a contract with a new subcontractor',
    () => signSubcontract({ supplierId: 'new', newSupplier: { name: 'النور' } }),
  ],
  [
    'saveSubClaim',
    () => saveSubClaim(subcontract, { gross: 5_000, retentionPct: 10, date: '2024-05-07' }),
    async () => {
      // The contract comes first, since the advance is paid on it. With 1,000 already paid, the
      // claim is tested on a subcontractor who has an advance, the fuller of the two situations.
      await signSubcontract()
      await paySubAdvance(subcontract, { amount: 1_000, method: 'cash' })
    },
  ],
  ['paySubAdvance', () => paySubAdvance(subcontract, { amount: 1_000, method: 'cash' }), signSubcontract],
  [
    'releaseSubRetention',
    () => releaseSubRetention(subcontract, { amount: 500 }),
    async () => {
      // The claim below holds back 10 percent of 5,000, which is 500, exactly what the operation
      // releases. Without the contract and the claim there would be no retention to release.
      await signSubcontract()
      await saveSubClaim(subcontract, { gross: 5_000, retentionPct: 10, date: '2024-05-07' })
    },
  ],
  ['invoiceTranche', () => invoiceTranche(aTranche(), aProject())],
  ['deleteProject', () => deleteProject(aProject().id)],
  [
    'a project with the terms of its fund',
    () => saveProject(aProject(), { fundTerms: { projectId: aProject().id, earn: 'none' } }),
  ],
  ['issueFundStatement', () => issueFundStatement({ project: aProject() }), spendOnProject],
  [
    'a batch that pays an open statement',
    () => recordFundBatch({ project: aProject(), amount: 3_000 }),
    async () => {
      // The spending has to come before the statement, which is issued on it and left open for the
      // batch to pay.
      await spendOnProject()
      await issueFundStatement({ project: aProject() })
    },
  ],
  ['saveCustody', () => saveCustody({ id: 'k', holderName: 'خالد' })],
  [
    'a custody that changes hands',
    () => saveCustody({ id: 'k', holderName: 'سالم', holderUid: 'salem' }),
    async () => {
      // Uses the same id as the operation, which saves it again with another holder's name and a
      // uid, so that the second save is a change of hands and not a new custody.
      await saveCustody({ id: 'k', holderName: 'خالد' })
      // Fed with 5,000 and then spent down by 2,000, the custody still holds 3,000 when it changes
      // hands. An empty one would leave no money to account for.
      await feedCustody('k', { amount: 5_000 })
      await spendFromCustody('k', { amount: 2_000 })
    },
  ],
  [
    'deleteSaleTag',
    () => deleteSaleTag('vip'),
    () => saveSaleTags([{ id: 'vip', name: 'مهم', color: 'red' }]),
  ],
  [
    'addManualDay',
    () => addManualDay({ employeeId: 'employee-1', day: '2024-05-07', from: '22:00', to: '06:00' }),
  ],
  [
    'saveSchedule',
    () =>
      unlessRefused(
        saveSchedule(standardSchedule('ليل', '22:00', '06:00'), {
          employeeIds: ['employee-1'],
          isDefault: true,
        }),
      ),
  ],
]

/** Lets so many batches through, and none after them. Gives how many were asked for. */
function cutOffAfter(most: number): () => number {
  // The real function is taken out before the spy replaces it. Calling database.writeBatch inside
  // the mock would call the mock again without end. For the same reason an earlier cut has to be
  // restored before a new one is set, or the two would stack.
  const { writeBatch } = database
  let asked = 0
  // The counting rests on the operations making their batches through this module's export. A
  // batch is written as a whole, so the only places to cut are between one commit and the next.
  jest.spyOn(database, 'writeBatch').mockImplementation((db) => {
    const batch = writeBatch(db)
    // Bound to its batch, because commit is a method that needs its own object, and kept before
    // the property is overwritten on the next line.
    const commit = batch.commit.bind(batch)
    batch.commit = () => {
      // Counted before the comparison, so refused commits count too. With most at 0 the first
      // commit makes asked 1 and fails; with most at 2 two commits pass, and the third and all
      // later ones fail, as nothing is written after the power is gone.
      asked++
      if (asked > most) throw new Error('The battery is empty')
      return commit()
    }
    return batch
  })
  // A function and not a number, because the count is still 0 here and grows while the operation
  // runs.
  return () => asked
}

/** What a later run makes good by itself: average costs, what a merge left, the earliest expiry, and the claim of a run that died. */
const DERIVED = new Set(['costPrice', 'costAnchor', 'expiresAt', 'claimedOn', 'claimedBy', 'leftUntold'])

/** Every record as a line of text, without what differs from run to run: random ids, the user, and moments. */
async function booksNow(): Promise<string[]> {
  // Settings and counters are single objects, not lists of records, so they are set apart and
  // added as one line of their own. With the counters in the comparison, a number that was used up
  // without its record shows as a difference.
  const { settings, counters, ...books } = getData()
  const lists = [
    ...COLLECTIONS.map((name) => books[name] ?? []),
    await trashItems(),
    [{ settings, counters }],
  ]
  // A field for which the replacer gives undefined is left out of the text. The first pattern
  // matches a random id of 36 characters. The second takes full moments, so "2024-05-07T10:00:00Z"
  // becomes "@", while a plain day such as "2024-05-07" stays and is compared.
  const linesOf = (rows: readonly object[]) =>
    rows.map((row) =>
      // A move names when it was written only where that is another moment than its own.
      JSON.stringify(row, (field, value) => (DERIVED.has(field) || field === 'writtenAt' ? undefined : value))
        .replaceAll(requireUid(), 'me')
        .replace(/[0-9a-f]{8}-[0-9a-f-]{27}/g, '#')
        .replace(/\d{4}-\d\d-\d\dT[\d:.]+Z|(?<="place":)\d+/g, '@'),
    )
  // Sorted because random ids can put the same records in another order from run to run. It stays
  // a list and not a set, so a record written twice gives two lines and is noticed.
  return lists.flatMap(linesOf).sort()
}

/**
 * Brings the books to the same starting point for every round. It has to be called while
 * writeBatch is the real one, since opening and preparing write as well.
 */
async function opened(prepare?: () => Promise<unknown>): Promise<string[]> {
  await openTestBusiness(BOOKS)
  await prepare?.()
  // The first call keeps this as the state before the operation; the later rounds call for the
  // effect and ignore it.
  return booksNow()
}

// Needed when a test fails halfway: a cut left in place would stop the writes of the tests that
// follow.
afterEach(() => jest.restoreAllMocks())

// The tuples become objects so that the title can take the name by $operation, and so that a case
// without a preparation simply has prepare undefined.
it.each(OPERATIONS.map(([operation, run, prepare]) => ({ operation, run, prepare })))(
  'leaves all or nothing of $operation',
  async ({ run, prepare }) => {
    jest.spyOn(console, 'warn').mockImplementation()
    const before = await opened(prepare)
    // Nothing is cut in this first run. It serves to count the commits and to learn what the
    // finished books look like.
    const batches = cutOffAfter(Infinity)
    await run()
    const after = await booksNow()
    const count = batches()
    // Guards the test itself. If the operation changed nothing, both accepted states would be the
    // same and the rounds below would prove little.
    expect(after).not.toEqual(before)

    // With three commits the cuts fall after 0, 1 and 2 of them; letting all three through would
    // only repeat the full run. An operation with a single commit gets one round, in which nothing
    // of it is written.
    for (let most = 0; most < count; most++) {
      // Lifts the cut of the round before, so that the books can be opened and prepared. This also
      // removes the silencing of console.warn, which is why that is set again next.
      jest.restoreAllMocks()
      jest.spyOn(console, 'warn').mockImplementation()
      await opened(prepare)
      // Set after the preparation, so that its commits are neither counted nor stopped.
      cutOffAfter(most)
      // The error is dropped on purpose: whether the operation reports the cut or carries on past
      // it, the state of the books decides.
      await run().catch(() => undefined)
      // The power is back: without this the repair on the next start could not write either.
      jest.restoreAllMocks()
      // The next start finishes what a merge leaves for others to have edited.
      await pointLateReferences()
      // Both ends are allowed, since an operation may need only its first commit to be complete,
      // with the rest made good by the repair above. Anything in between fails, such as a sale
      // without its move of stock.
      expect([before, after]).toContainEqual(await booksNow())
    }
  },
)

/**
 * The author is put before the spread, so a record that names its own createdBy keeps it. Records
 * of another's making matter here, since a right to change one's own entries would otherwise hide
 * a missing right. What a preparation seeds does not pass through this, so the mistaken payment
 * names its author itself.
 */
const BY_ANOTHER: Seed = Object.fromEntries(
  Object.entries(BOOKS as Record<string, readonly object[]>).map(([name, rows]) => [
    name,
    rows.map((row) => ({ createdBy: 'another', ...row })),
  ]),
)

/**
 * Shared by the accountant and the cashier. These three stand in OPERATIONS before the other names
 * in both lists, so spreading them first keeps the order that the comparison needs.
 */
const WITHOUT_SALES_RIGHTS = ['an edited sale whose payments give way', 'deleteInvoice', 'restoring a sale']

// The lists name operations whose writes were refused. One that stops with a LedgerRefusal before
// it writes, as unlessRefused allows, does not belong in them. The literal types kept by "as
// const" let role be passed on as one of the known roles and not as any string.
it.each([
  { role: 'manager', refused: [] },
  {
    role: 'accountant',
    refused: [
      ...WITHOUT_SALES_RIGHTS,
      ...[
        'deletePurchase',
        'restoring a purchase',
        'restoring the bill since which goods were counted',
        'deleteProducts',
        'undoDeleteProducts',
        'deleteProduct',
        'saveStyle with another size',
        'deleteCustomer',
        'deleteSaleTag',
        'saveSchedule',
      ],
    ],
  },
  {
    role: 'cashier',
    refused: [
      ...WITHOUT_SALES_RIGHTS,
      ...[
        'deletePayment',
        'voidMoneyRecord',
        'movePayment',
        'deletePurchase',
        'restoring a purchase',
        'restoring the bill since which goods were counted',
        'saveRecurringExpense',
        'deleteExpense',
        'deleteCustomer',
        'deleteSupplier',
        'deletePayroll',
        'saveManualEntry',
        'deleteSaleTag',
        'addManualDay',
      ],
    ],
  },
] as const)('refuses a $role only what he lacks the right for', async ({ role, refused }) => {
  // Collected over the whole table and compared once, so that a failure shows all the differences
  // for the role together and not just the first.
  const found: string[] = []
  for (const [operation, run, prepare] of OPERATIONS) {
    // Opened anew for each operation, so that what one has deleted or changed does not decide the
    // outcome of the next.
    await openTestBusiness(BY_ANOTHER)
    // Comes before the change of role: a preparation the role has no right to, such as deleting a
    // sale for the cashier to restore, would otherwise be refused in place of the operation under
    // test.
    await prepare?.()
    await continueAs(role)
    // Not caught, so an operation that throws ends the test. A write that is refused has to be
    // found through takeRefusedWrites below and not through an error.
    await run()
    // Several refused writes of one operation still add its name once.
    if ((await takeRefusedWrites()).length > 0) found.push(operation)
  }
  // Works in both directions: a right that was lost adds a name, and a right that was given by
  // mistake leaves one out. The order has to match as well.
  expect(found).toEqual(refused)
})

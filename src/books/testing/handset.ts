/**
 * For tests: what can be asked of one phone. Each phone has a copy of this module, and so of the whole store,
 * to itself. All that goes in and out is plain data, because a phone may be another process.
 */
import { saveCustomAccount } from '@/books/accounting/addedAccounts'
import { deleteProducts, undoDeleteProducts } from '@/books/catalogue/deleteProducts'
import { pointLateReferences } from '@/books/catalogue/merge/lateReferences'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { restoreDeletedUnseen, undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { newProducts } from '@/books/catalogue/newProducts'
import { savePromotion, stopPromotion } from '@/books/catalogue/promotions'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveStyle } from '@/books/catalogue/styles/saveStyle'
import { archiveCategory, saveCategory } from '@/books/expenses/categories'
import { clearIssuedCheque, clearReceivedCheque } from '@/books/expenses/clearCheque'
import { saveExpense, setExpenseStockPurchase } from '@/books/expenses/saveExpense'
import { playDelivery } from '@/books/food/testing/playDelivery'
import { closeBooks } from '@/books/frame/periodLock'
import { applyInvoiceImport } from '@/books/imports/importInvoices'
import { checkIn } from '@/books/memberships/checkIns'
import { saveMemberSub } from '@/books/memberships/terms'
import { saveCustomerWaAuto } from '@/books/messaging/waAuto'
import { saveCheque, setChequeStatus } from '@/books/money/cheques'
import { upsertCustomer } from '@/books/parties/customers'
import { addSupplierBill, setOpeningBalance } from '@/books/parties/entries'
import { saveSupplier } from '@/books/parties/suppliers'
import { payPfBill } from '@/books/personal/bills'
import { saveCustody } from '@/books/projects/custody/custodies'
import { feedCustody, spendFromCustody } from '@/books/projects/custody/custodyMoney'
import { recordFundBatch } from '@/books/projects/fund/batches'
import { spendFromFund } from '@/books/projects/fund/spending'
import { issueFundStatement } from '@/books/projects/fund/statements'
import { markLabourDay } from '@/books/projects/labour/labourDays'
import { payLabour } from '@/books/projects/labour/wages'
import { markEquipmentDay } from '@/books/projects/machines/machineDays'
import { saveEquipment, setEquipmentStatus } from '@/books/projects/machines/machines'
import { billEquipment, payEquipment } from '@/books/projects/machines/rent'
import { saveProject } from '@/books/projects/projects'
import { invoiceTranche } from '@/books/projects/tranches'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { repriceReturnsLate, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { type PurchaseInput, savePurchase } from '@/books/purchases/savePurchase'
import { receiveDeposit } from '@/books/rentals/deposits'
import { saveLease } from '@/books/rentals/leases'
import { runDueLeases } from '@/books/rentals/runDueLeases'
import { deliverWorkOrder, takeWorkOrderDeposit } from '@/books/repairs/delivery'
import { saveWorkOrder, setWorkOrderStatus } from '@/books/repairs/workOrders'
import { payCustomerAccount } from '@/books/sales/collect'
import { convertQuote } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { renumberInvoice } from '@/books/sales/invoiceNumber'
import { movePayment } from '@/books/sales/movePayment'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveRecurring, setRecurringActive } from '@/books/sales/recurringInvoices'
import { runDueRecurring } from '@/books/sales/runDueRecurring'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { settleUnseenMoney } from '@/books/sales/unseenMoney'
import { voidSale } from '@/books/sales/voidSale'
import { saveSchedule } from '@/books/staff/attendance/schedules'
import { saveEmployee } from '@/books/staff/employees'
import { saveHrFile } from '@/books/staff/hrFiles'
import { repairStockFromMoves, saveCount } from '@/books/stock/adjustments'
import { saveBatch } from '@/books/stock/batches'
import { writeOffLate } from '@/books/stock/deletedGoods'
import { saveProduction } from '@/books/stock/production'
import { editUnit } from '@/books/stock/serialUnits'
import { settleCounts } from '@/books/stock/settleCounts'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { tellSoldLate } from '@/books/stock/soldOfRuns'
import { writeOffExpired, writeOffStock } from '@/books/stock/writeOffs'
import { takeBackReturned } from '@/books/trash/returnedCheques'
import { bringBackReturned } from '@/books/trash/returnedSales'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { setListPrices, setSpecialPrices } from '@/books/wholesale/prices'
import { handOverRepCash } from '@/books/wholesale/repCash'
import { bookVanShortfall, saveVanLoad } from '@/books/wholesale/vanLoads'
import {
  disableNetwork,
  enableNetwork,
  getDb,
  onSnapshot,
  waitForPendingWrites,
} from '@/platform/database/database'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { whenCell } from '@/store/base/cell'
import { noteFreshness } from '@/store/live/freshness'
import { getOrders, holdOrders, whenOrders } from '@/store/live/ordersWindow'
import { followUser } from '@/store/session/followUser'
import { rememberDecided, rememberShop } from '@/store/session/remembered'
import { getShopState, subscribeShops } from '@/store/state/shopState'
import { getData } from '@/store/state/snapshot'
import { getSyncProgress, noteContact, subscribeProgress } from '@/store/sync/progress'
import { noteClock } from '@/store/sync/serverClock'
import { useRepCash } from '@/store/views/wholesale'
import { retryRefused, syncJournal } from '@/store/writes/journal'
import { play, trashCollection, trashItems } from './play'

/** Only reached when something is broken: a busy machine must not reach it. */
export const PATIENCE_MS = 120_000

/**
 * Serves for both what arrives and what fails, where a listener is wanted only for being there.
 */
const ignore = () => {}

/**
 * What `goOffline` and `sendAll` last asked for, not a measurement of the line. It belongs to this
 * copy of the module, so each phone has its own.
 */
let isOnline = true

/**
 * Kept from before `setClock` replaces it. Otherwise the replacement would call itself without
 * end. It also means that shifts do not add up: a second `setClock(1_000)` still leaves the clock
 * one second behind.
 */
const rightNow = Date.now

/**
 * The keys are the commands. For a phone in another process, the network goes through these names
 * and sends each call as a name with its arguments, so an entry must be a function whose arguments
 * and result can pass through a message. Listing a function here is enough to offer it on both
 * kinds of phone. The usual course is `open`, then `goOffline`, some commands, `sendAll` and, at
 * the end, `close`.
 */
export const handset = {
  /** For whoever is signed in. Ends when the business has loaded. */
  async open(shop: string): Promise<void> {
    // Signing in happens where the phone is made. If that was left out, this fails at once instead
    // of waiting for books that cannot come.
    const user = getFirebaseAuth().currentUser
    if (!user) throw new Error('Nobody is signed in')
    // Both are noted before the session starts, so the shop is settled by the time `followUser`
    // runs.
    rememberShop(user.uid, shop)
    rememberDecided(user.uid)
    await followUser(user)
    // `followUser` may return before the books are there, so this watches the shop's state until
    // the first sync is done and the memberships are known. An empty list of memberships is
    // enough, as it is still a value.
    const isLoaded = await whenCell(
      { get: getShopState, subscribe: subscribeShops },
      ({ firstSyncDone, memberships }) => Boolean(firstSyncDone && memberships),
      PATIENCE_MS,
    )
    // When patience runs out, the wait ends with a falsy answer and does not throw. Without this
    // line a test would go on with books half loaded and fail somewhere misleading.
    if (!isLoaded) throw new Error('The business did not load')
    // As with the trash's page open: Firebase's client in memory keeps only what is listened to.
    onSnapshot(trashCollection(), ignore, ignore)
  },
  // Goes through the same function as `open`, with nobody in the user's place.
  close: () => followUser(null),

  /**
   * Between two writes. Firebase's client sends a write again whose answer was lost, and an increment then
   * counts twice: that is drift, which is reported and repaired like that of two edits. Ends when the app has noticed.
   */
  async goOffline(): Promise<void> {
    // Only while there is a line: without one the server answers nothing, and a second `goOffline`
    // in a row would wait for ever on writes made in between.
    if (isOnline) await waitForPendingWrites(getDb())
    isOnline = false
    await disableNetwork(getDb())
    // The app learns of the lost line by itself, some time after the network is off. A command
    // given before that would still act as if the server could be reached.
    await whenCell({ get: getSyncProgress, subscribe: subscribeProgress }, ({ reachable }) => !reachable)
  },
  /** As right after the line has died, or while another phone's write is on its way: this one still thinks that it knows all. */
  async trustsItsBooks() {
    // Only the app's notes are changed. The network stays as it was and so does `isOnline`, so
    // after `goOffline` the phone believes in a line that it does not have, and its writes still
    // wait for `sendAll`.
    noteContact(true)
    noteFreshness('invoices', true)
  },
  /** Ends when the server has answered all that this phone has written. */
  async sendAll(): Promise<void> {
    // Set so that the next `goOffline` waits again for pending writes before it cuts the line.
    isOnline = true
    await enableNetwork(getDb())
    // The line must be back first, or this would never end. A refusal is an answer too, so the end
    // of this wait does not mean that everything was accepted: `refusedWrites` tells. Writes made
    // after this call are not waited for.
    await waitForPendingWrites(getDb())
  },

  /** Phones in one process share their `Date`: there, set it before each step of another phone. */
  async setClock(behind: number): Promise<void> {
    // In milliseconds, counted from the real time: at 12:00, `setClock(60_000)` makes the phone
    // read 11:59. A negative number puts it ahead, and 0 puts it right again. `new Date()` without
    // arguments does not go through `Date.now` and is not shifted.
    Date.now = () => rightNow() - behind
    // The store is told the same distance, so that its idea of the gap to the server agrees with
    // the clock just set.
    noteClock(behind)
  },

  // Reading is immediate here, but from another process the answer comes by message. Being async
  // gives both kinds of phone the same type.
  books: async () => getData(),
  async orders() {
    // Held for the length of this call only: first the hold, then the wait until the orders are
    // there.
    const letGo = holdOrders()
    await whenOrders()
    // Read while the hold still stands. After `letGo` nothing here keeps the orders in place.
    const orders = getOrders()
    letGo()
    return orders
  },
  // Reads the view's value outside a component. It is undefined when there is nothing for this
  // user.
  repCashDue: async (repUid: string) => useRepCash.read(repUid)?.due,
  trashItems,
  // The journal's list of writes that were turned down, by which a test can tell a refusal from a
  // success after `sendAll`.
  refusedWrites: async () => syncJournal().refused,
  async retryRefused() {
    // The call inside is to the imported function, not to this method, as a method's name is not
    // in scope in its own body. The writes are tried one at a time, in the order of the journal,
    // each awaited before the next.
    for (const { id } of syncJournal().refused) await retryRefused(id)
  },

  play,
  playDelivery,
  addSupplierBill,
  applyCostToPastSales,
  applyInvoiceImport,
  archiveCategory,
  billEquipment,
  /** Goods that nobody has counted are from then on. */
  billFirst: (purchase: PurchaseInput) => savePurchase({ ...purchase, newProducts: newProducts([]) }),
  bookVanShortfall,
  checkIn,
  clearIssuedCheque,
  clearReceivedCheque,
  closeBooks,
  convertQuote,
  createCustomerReturn,
  deleteInvoice,
  deleteProducts,
  deletePurchase,
  deliverWorkOrder,
  editUnit,
  feedCustody,
  handOverRepCash,
  invoiceTranche,
  issueFundStatement,
  markEquipmentDay,
  markLabourDay,
  mergeProducts,
  movePayment,
  payCustomerAccount,
  payEquipment,
  payLabour,
  payPfBill,
  pointLateReferences,
  putLateSoldCosts,
  receiveDeposit,
  recordFundBatch,
  renumberInvoice,
  repriceReturnsLate,
  repairStockFromMoves,
  restoreDeletedUnseen,
  restoreInvoice,
  runDueLeases,
  runDueRecurring,
  saveBatch,
  saveProduction,
  saveCategory,
  saveCheque,
  saveCount,
  saveCustody,
  saveCustomAccount,
  saveCustomerWaAuto,
  saveEmployee,
  saveEquipment,
  saveExpense,
  saveHrFile,
  saveInvoice,
  saveLease,
  saveMemberSub,
  saveProduct,
  saveProject,
  savePromotion,
  savePurchase,
  savePurchaseReturn,
  saveRecurring,
  saveSchedule,
  saveStyle,
  saveSupplier,
  saveVanLoad,
  saveWorkOrder,
  setChequeStatus,
  setWorkOrderStatus,
  setEquipmentStatus,
  setExpenseStockPurchase,
  setListPrices,
  setOpeningBalance,
  setRecurringActive,
  setSpecialPrices,
  settleCounts,
  settleUnseenMoney,
  spendFromCustody,
  spendFromFund,
  stopPromotion,
  takeBackReturned,
  bringBackReturned,
  takeWorkOrderDeposit,
  tellSoldLate,
  undoDeleteProducts,
  undoMergeOf,
  upsertCustomer,
  voidMoneyRecord,
  voidSale,
  writeOffExpired,
  writeOffLate,
  writeOffStock,
}

/**
 * Taken from the object itself, so a command added there is known to the tests and to the phones
 * in other processes without a second list to keep in step.
 */
export type Phone = typeof handset

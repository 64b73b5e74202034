/** A customer's account through random histories: whatever becomes of his credit, every figure tells the same debt. */
import fc from 'fast-check'

import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { movePayment } from '@/books/sales/movePayment'
import { reducePayments } from '@/books/sales/reducePayments'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import type { EntryKind } from '@/core/parties/partyEntry'
import { accountBalanceOf, creditLackingFor, invoiceRemainingFor } from '@/core/parties/remaining'
import type { Rows } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { paidByInvoice } from '@/core/sales/payment'
import { aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useOpenLedger, useUnpaidInvoices } from '@/store/views/invoices'
import { useCustomerLedger, useDebtors } from '@/store/views/parties'
import { applyCreditToInvoices, creditOf, refundCustomerCredit } from './credit'
import { deleteEntry } from './deleteEntry'
import { addAdjustment, addCredit, setOpeningBalance } from './entries'

/**
 * The account whose figures are compared. 'customer-2' is there to receive sales, payments and
 * receipts that leave it.
 */
const ID = 'customer-1'

/**
 * One line per sale, which is why 'take back' can name lineIndex 0.
 */
const linesAt = (unitPrice: number) => [anInvoiceLine({ unitPrice })]

const salesOf = (customerId = ID) =>
  getData().invoices?.filter((each) => each.type === 'sale' && each.customerId === customerId) ?? []

/** Does something to one of the records that are there by then. It counts round. */
async function on<Row>(rows: Rows<Row>, pick: number, act: (row: Row) => Promise<unknown>): Promise<void> {
  // Wrapping keeps a generated number usable for a list of any length: pick 7 among 3 rows takes
  // index 1. For an empty list 7 % 0 is NaN, which finds no row, and for a missing list the index
  // is not worked out at all, so the step does nothing.
  const row = rows?.[pick % rows.length]
  if (row) await act(row)
}

/**
 * Each step looks its record up when it runs, not when the history is generated, so steps can
 * stand in any order and can be dropped while a failing history is shrunk.
 */
const STEPS: { readonly [does: string]: (amount: number, pick: number) => Promise<unknown> } = {
  // Picks 0, 3, 6 and 9 hand over the amount at the sale; with the others it starts unpaid.
  sell: (amount, pick) =>
    saveInvoice(anInvoiceInput({ items: linesAt(amount), initialPaid: pick % 3 ? 0 : amount })),
  'change the price': (amount, pick) =>
    on(salesOf(), pick, (sale) => saveInvoice(anInvoiceInput({ ...sale, items: linesAt(amount) }))),
  'give to another': (_, pick) =>
    on(salesOf(), pick, (sale) => saveInvoice(anInvoiceInput({ ...sale, customerId: 'customer-2' }))),
  'lower what was paid': (amount, pick) => on(salesOf(), pick, ({ id }) => reducePayments(id, amount)),
  // Picks from all documents, so it can also pay one that has gone to the other customer.
  pay: (amount, pick) => on(getData().invoices, pick, ({ id }) => addPayment(id, amount)),
  collect: (amount) => payCustomerAccount(ID, amount),
  'pay in advance': (amount) => addCredit('customer', ID, -amount),
  'spend credit': () => applyCreditToInvoices(ID),
  'refund credit': (amount) => refundCustomerCredit(ID, amount),
  'take back': (amount, pick) =>
    on(salesOf(), pick, (sale) => {
      // One piece comes back. An even amount such as 4 is also paid out in cash, while an odd one
      // such as 5 refunds no cash.
      const allocations = [{ invoiceId: sale.id, lineIndex: 0, qty: 1 }]
      return createCustomerReturn(sale, { allocations, refundCash: amount % 2 ? 0 : amount })
    }),
  'owed before': (amount) => setOpeningBalance('customer', ID, amount),
  'had before': (amount) => setOpeningBalance('customer', ID, -amount),
  'delete a document': (_, pick) => on(getData().invoices, pick, ({ id }) => deleteInvoice(id)),
  'delete a payment': (_, pick) => on(getData().payments, pick, ({ id }) => deletePayment(id)),
  'delete an entry': (_, pick) => on(getData().entries, pick, ({ id }) => deleteEntry(id)),
  'void a receipt': (_, pick) =>
    on(
      getData().entries?.flatMap(({ groupId }) => groupId ?? []),
      pick,
      (groupId) => voidMoneyRecord({ kind: 'group', groupId }),
    ),
  'move a payment': (_, pick) =>
    on(getData().payments, pick, ({ id }) => movePayment({ kind: 'payment', paymentId: id }, 'customer-2')),
  'move a receipt': (amount, pick) =>
    on(
      getData().entries?.flatMap(({ groupId }) => groupId ?? []),
      pick,
      (groupId) => movePayment({ kind: 'group', groupId }, amount % 2 ? ID : 'customer-2'),
    ),
  restore: async (_, pick) => {
    const items = await trashItems()
    // One deletion can put several items in the trash under one groupId. The picked item stands
    // for its group, and the whole group is restored together.
    await on(items, pick, ({ groupId }) => restoreTrash(items.filter((item) => item.groupId === groupId)))
  },
}

/**
 * Small ranges make sums meet often, so that payments fall short of a debt, match it and exceed it
 * within a few steps.
 */
const aStep = fc.record(
  {
    does: fc.constantFrom(...Object.keys(STEPS)),
    amount: fc.integer({ min: 1, max: 9 }),
    pick: fc.nat(9),
  },
  { noNullPrototype: true },
)

/** As on the screen: he reads the sentence, and nothing has been written. */
async function attempt(act: () => Promise<unknown> | undefined): Promise<void> {
  try {
    await act()
  } catch (error) {
    // A refusal is a lawful outcome of a random step, and the checks that follow still run on the
    // books as it left them. Any other error fails the history.
    if (!(error instanceof LedgerRefusal)) throw error
  }
}

/**
 * Adds up one side of a kind without netting the other. Adjustments of 5 and -5 give 5 with either
 * sign, not 0.
 */
const onAccount = (kind: EntryKind, sign: number) =>
  sumOf(
    getData().entries?.filter((entry) => entry.kind === kind && entry.partyId === ID),
    ({ amount }) => Math.max(0, amount * sign),
  )
const owedBefore = () => onAccount('opening', 1)
const waived = () => onAccount('adjustment', -1)

/**
 * Compares the balance with the customer's ledger, the debtors list and the open documents. It
 * writes nothing, so it can run between any two steps.
 */
function expectOneDebt(): void {
  const books = getData()
  const balance = accountBalanceOf(books, ID)
  const owes = Math.max(0, balance)
  expect(useCustomerLedger.read(ID)?.owed).toBe(balance)
  // A customer who owes nothing may be absent from the debtors, which counts as 0.
  expect(useDebtors.read()?.find(({ customerId }) => customerId === ID)?.remaining ?? 0).toBe(owes)
  expectBooksToAgree(books, books.settings)

  // Money that he took out of an advance which is gone is a debt of its own.
  const lacking = creditLackingFor(books, ID)
  const asked = useOpenLedger.read()?.filter(({ type, customerId }) => type === 'sale' && customerId === ID)
  // What is left of the balance once open sales, credit and lacking credit are accounted for. With
  // an opening debt of 9, a discount of 4 and no sales, a balance of 5 leaves 5, within the bounds
  // 0 and 9.
  const standing = balance - lacking + creditOf(ID) - sumOf(asked ?? [], ({ due }) => due)
  // He has no credit before his old debt is paid, and a discount is none, unless he has paid what it had taken off.
  expect(standing).toBeLessThanOrEqual(creditOf(ID) > 0 ? 0 : owedBefore())
  // Below 0 only as far as discounts exceed the opening debt: 0 owed before and 4 waived allow -4,
  // while 9 and 4 allow nothing below 0.
  expect(standing).toBeGreaterThanOrEqual(Math.min(0, owedBefore() - waived()))
  // An opening debt belongs to no invoice, so the unpaid invoices could not add up to what he
  // owes.
  if (owedBefore()) return
  const unpaid = useUnpaidInvoices.read(isoDay())?.filter(({ invoice }) => invoice.customerId === ID)
  if (lacking === 0) expect(sumOf(unpaid ?? [], ({ invoice }) => invoice.uncovered)).toBe(owes)
}

/**
 * While credit is lacking, no payment from credit may remain on a sale of his, except where a
 * return or an overpayment gives credit back.
 */
function expectNothingPaidFromNothing(): void {
  const { invoices, payments } = getData()
  // A line whose sourceId is the sale marks it as having something returned.
  const hasComeBack = (id: string) =>
    invoices?.some(({ items }) => items.some(({ sourceId }) => sourceId === id))
  // What is paid beyond its sale is his credit again.
  const isOverpaid = ({ id, total }: InvoiceRecord) => (paidByInvoice(payments).get(id) ?? 0) > total
  const standing = new Set(
    salesOf().flatMap((sale) => (hasComeBack(sale.id) || isOverpaid(sale) ? [] : sale.id)),
  )
  const spent = payments?.filter(({ fromBalance, invoiceId }) => fromBalance && standing.has(invoiceId))
  if (creditLackingFor(getData(), ID) > 0) expect(spent).toEqual([])
}

/**
 * Dues are keyed by sale id, so a restored sale must come back under its old id, while its place
 * in the list does not matter.
 */
const figures = () => ({
  dues: Object.fromEntries(salesOf().map(({ id }) => [id, invoiceRemainingFor(getData(), id)])),
  credit: creditOf(ID),
  balance: accountBalanceOf(getData(), ID),
})

async function expectUndoToGiveAllBack(remove: () => Promise<unknown>): Promise<void> {
  const before = figures()
  // The history may have left groups in the trash. Noting them first means that only what this
  // removal adds is restored.
  const known = new Set((await trashItems()).map(({ groupId }) => groupId))
  await attempt(remove)
  expectOneDebt()
  // A refused removal adds no group, so nothing is restored and the figures must still match. The
  // restore itself is not wrapped in attempt: a refusal here fails the test.
  await restoreTrash((await trashItems()).filter(({ groupId }) => !known.has(groupId)))
  expectOneDebt()
  // What he owed before the books has taken the credit meanwhile.
  if (!owedBefore()) expect(figures()).toEqual(before)
}

/**
 * A charge of 5 and a discount of 5 must cancel out in the dues and the credit as well as in the
 * balance.
 */
async function expectMistakeToLeaveNoTrace(): Promise<void> {
  const before = figures()
  const ids = [await addAdjustment('customer', ID, 5), await addAdjustment('customer', ID, -5)]
  expect(figures()).toEqual(before)
  // Removed again, so that the deletions that follow start from the history's own entries.
  for (const id of ids) await deleteEntry(id ?? '')
}

/**
 * Kept before the spy replaces Date.now; calling that from inside the mock would recurse without
 * end.
 */
const clock = Date.now
/**
 * Grows with every reading and is not reset, so two readings in the same millisecond still come
 * out 10 ms apart, in order.
 */
let tick = 0

// What was written first is told by the time.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick))

it('tells the same debt everywhere after each step, and after an undone deletion', () =>
  fc.assert(
    fc.asyncProperty(fc.array(aStep, { maxLength: 14, size: 'max' }), fc.boolean(), async (steps, isOld) => {
      await openTestBusiness({ customers: [aCustomer(), aCustomer({ id: 'customer-2', name: 'هدى' })] })
      // About half the histories begin with an old debt of 9, of which 4 is waived, to reach the
      // bounds that depend on it.
      if (isOld) {
        await setOpeningBalance('customer', ID, 9)
        await addAdjustment('customer', ID, -4)
      }
      for (const { does, amount, pick } of steps) {
        await attempt(() => STEPS[does]?.(amount, pick))
        expectOneDebt()
        expectNothingPaidFromNothing()
      }
      await expectMistakeToLeaveNoTrace()
      // The lists are taken once. That works because each removal is undone before the next, so
      // later ids still name stored records.
      const { invoices = [], payments = [], entries = [] } = getData()
      for (const { id } of invoices) await expectUndoToGiveAllBack(() => deleteInvoice(id))
      for (const { id } of payments) await expectUndoToGiveAllBack(() => deletePayment(id))
      for (const { id } of entries) await expectUndoToGiveAllBack(() => deleteEntry(id))
    }),
    { numRuns: 60 },
  ))

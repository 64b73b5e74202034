/**
 * Receipts that a customer holds in his hand while the sales that they paid are deleted, restored, and given to another
 * customer and back. The test adds up for itself what lies in the till.
 */
import fc from 'fast-check'

import { deleteCardSettlement, saveCardSettlement } from '@/books/money/cardSettlements'
import { applyCreditToInvoices, creditOf, refundCustomerCredit } from '@/books/parties/credit'
import { trashItems } from '@/books/testing/play'
import { runBulkDelete } from '@/books/trash/bulkDelete'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf, expectBooksToAgree } from '@/core/accounting/testing/laws'
import { type Books, COLLECTIONS } from '@/core/books'
import { ACCOUNT } from '@/core/money/chart'
import { pendingOn } from '@/core/money/onTheWay'
import { CARD_RAIL } from '@/core/money/rails'
import { accountBalanceOf, invoiceRemainingFor, remainingBeforeOffset } from '@/core/parties/remaining'
import { aClosing, aCustomer, anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { payCustomerAccount } from './collect'
import { deleteInvoice, restoreInvoice } from './deleteInvoice'
import { deletePayment } from './deletePayment'
import { saveInvoice } from './saveInvoice'
import { anInvoiceInput } from './testing/fixtures'
import { issueGroupReceipt } from './voucherNumbers'

/**
 * Has to be the id that the fixtures give when none is passed, since `aCustomer()` and `sell` name
 * no customer.
 */
const ID = 'customer-1'

const OTHER = 'customer-2'

/** What one receipt paid, in its parts. Without a sale, a part is credit from the start. */
type Part = { readonly amount: number; saleId?: string; is: 'on its sale' | 'credit' | 'gone' }

type Receipt = { readonly groupId: string; readonly parts: readonly Part[] }

/**
 * A part that turned into credit still counts, because its money stayed; only a part that is gone
 * lowers the sum.
 */
const amountOf = ({ parts }: Receipt) => sumOf(parts, ({ is, amount }) => (is === 'gone' ? 0 : amount))

function takeAway({ parts }: Receipt, saleIds: readonly string[]): void {
  const isHit = ({ is, saleId = '' }: Part) => is === 'on its sale' && saleIds.includes(saleId)
  const hit = parts.filter(isHit)
  // Decided before any part is changed. Take a receipt that paid 4 and 3 on two sales: deleting
  // both at once takes it away whole. Deleting them one after the other turns the 4 into credit
  // first, which is neither gone nor hit, so the 3 becomes credit as well and the sum stays 7.
  const isAll = parts.every((part) => part.is === 'gone' || isHit(part))
  for (const part of hit) part.is = isAll ? 'gone' : 'credit'
}

/** It takes none of his money along, and brings none back. */
function giveAway({ parts }: Receipt, saleId: string): void {
  for (const part of parts) {
    if (part.saleId !== saleId) continue
    // Without its sale, the part is not matched when that sale is restored or deleted later, so it
    // stays credit. A part that is gone stays gone.
    part.saleId = undefined
    if (part.is === 'on its sale') part.is = 'credit'
  }
}

/**
 * Selling and collecting are listed twice and so come up twice as often as each other step.
 * `amount` serves as price, as sum and as an index into sales, receipts or trash.
 */
const aStep = fc.record(
  {
    does: fc.constantFrom(
      'sell',
      'sell',
      'collect',
      'collect',
      'delete',
      'delete two',
      'restore',
      'void',
      'give',
      'pay out',
      'spend',
      'refund',
    ),
    amount: fc.integer({ min: 1, max: 9 }),
  },
  { noNullPrototype: true },
)

/** Also what has come by card, and is on its way or has arrived. */
function moneyNow(): number {
  // Counts the three accounts together, so a payout from the clearing account to the bank leaves
  // the sum as it was.
  const balances = balancesOf(journalOfLedger(getData()))
  return sumOf([ACCOUNT.cash, ACCOUNT.cardClearing, ACCOUNT.bank], (id) => balances.get(id) ?? 0)
}

/** The bank pays out whatever has been on its way. */
async function payOut(): Promise<void> {
  const pending = pendingOn(CARD_RAIL, getData())
  if (pending.length === 0) return
  const [gross, paymentIds] = [sumOf(pending, ({ amount }) => amount), pending.map((item) => item.paymentId)]
  // The fee is 0 so that the whole gross arrives; a fee would lower moneyNow, which the test's own
  // sum knows nothing of.
  await saveCardSettlement({ date: isoDay(), gross, fee: 0, method: 'bank', paymentIds })
  expect(pendingOn(CARD_RAIL, getData())).toEqual([])
}

/** As the refusal to delete any of its money asks for. */
async function takePayoutsBack(): Promise<void> {
  for (const { id } of getData().settlements ?? []) await deleteCardSettlement(id)
}

/**
 * Credit entries are negative and payments positive, so sizes are added: 4 paid on a sale and 3
 * kept as credit make 7.
 */
const sumOnReceipt = (groupId: string) =>
  sumOf([...(getData().payments ?? []), ...(getData().entries ?? [])], (row) =>
    row.groupId === groupId ? Math.abs(row.amount) : 0,
  )

const salesNow = () => getData().invoices ?? []

const soldTo = (id: string) => sumOf(salesNow(), ({ customerId, total }) => (customerId === id ? total : 0))

const sell = (total: number) => saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ unitPrice: total })] }))

function withoutStamps(books: Books) {
  // Rows are put in order of id and fields starting with `updated` are left out, so deleting and
  // restoring may change the order and the stamps but nothing else.
  const lists = COLLECTIONS.map((name) => [...(books[name] ?? [])].sort((a, b) => (a.id < b.id ? -1 : 1)))
  return JSON.parse(
    JSON.stringify(lists, (field, value) => (field.startsWith('updated') ? undefined : value)),
  )
}

/**
 * Taken before the spy is set, or the mock would call itself. Each reading is pushed 10 ms further
 * than the one before, so two readings within the same millisecond still differ.
 */
const clock = Date.now
let tick = 0

// What was written first is told by the time.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick))

it('keeps the sum of every receipt that paid for more than what is deleted, and leaves it with its customer', () =>
  fc.assert(
    fc.asyncProperty(fc.array(aStep, { minLength: 5, maxLength: 15, size: 'max' }), async (steps) => {
      await openTestBusiness({ customers: [aCustomer(), aCustomer({ id: OTHER })] })
      const receipts: Receipt[] = []
      let refunded = 0
      const voided = new Set<string>()
      for (const total of [4, 3, 5]) await sell(total)
      for (const { does, amount } of steps) {
        const sales = salesNow()
        // Without sales the remainder is NaN and both are undefined, which the steps below test
        // for. With a single sale, both are that one.
        const [sale, next] = [sales[amount % sales.length], sales[(amount + 1) % sales.length]]
        if (['delete', 'delete two', 'void'].includes(does)) await takePayoutsBack()
        if (does === 'pay out') await payOut()
        if (does === 'sell') await sell(amount)
        if (does === 'spend') await applyCreditToInvoices(ID)
        if (does === 'refund') {
          const before = moneyNow()
          await refundCustomerCredit(ID, amount)
          // Measured in the till instead of taken from `amount`, so a refund of less than was
          // asked for is counted as what it was.
          refunded += before - moneyNow()
        }
        if (does === 'collect') {
          const {
            groupId = '',
            payments,
            creditEntry,
          } = await payCustomerAccount(ID, 2 * amount, amount % 2 ? 'card' : 'cash')
          const paid = payments.map((each) => ({
            amount: each.amount,
            saleId: each.invoiceId,
            is: 'on its sale' as const,
          }))
          const ahead = creditEntry ? [{ amount: -creditEntry.amount, is: 'credit' as const }] : []
          receipts.push({ groupId, parts: [...paid, ...ahead] })
        }
        if (does === 'delete' && sale) {
          await deleteInvoice(sale.id)
          for (const receipt of receipts) takeAway(receipt, [sale.id])
        }
        if (does === 'delete two' && sale && next) {
          const ids = [sale.id, next.id]
          expect(await runBulkDelete(ids.map((id) => ({ kind: 'invoice', id })))).toMatchObject({
            failed: [],
            skipped: [],
          })
          for (const receipt of receipts) takeAway(receipt, ids)
        }
        if (does === 'give' && sale) {
          await saveInvoice({ ...sale, customerId: sale.customerId === ID ? OTHER : ID })
          for (const receipt of receipts) giveAway(receipt, sale.id)
        }
        if (does === 'restore') {
          const items = (await trashItems()).filter(({ kind }) => kind === 'invoice')
          const item = items[amount % items.length]
          if (item) expect((await restoreTrash([item])).refused).toEqual([])
          // A part goes back onto the restored sale whether it had become credit or was gone,
          // unless its receipt was voided in the meantime. Parts cut loose by giveAway no longer
          // match.
          for (const { groupId, parts } of receipts) {
            for (const part of parts)
              if (item && part.saleId === item.docId && !voided.has(groupId)) part.is = 'on its sale'
          }
        }
        const receipt = receipts[amount % receipts.length]
        if (does === 'void' && receipt && amountOf(receipt) > 0) {
          await voidMoneyRecord({ kind: 'group', groupId: receipt.groupId })
          voided.add(receipt.groupId)
          for (const part of receipt.parts) part.is = 'gone'
        }

        const sums = receipts.map(amountOf)
        expect(receipts.map(({ groupId }) => sumOnReceipt(groupId))).toEqual(sums)
        // Every receipt comes from the first customer, so what is in the till is also what he
        // paid. With 12 sold to him and 6 received, he owes 6; the other customer has paid nothing
        // and owes all that he was sold.
        const cash = sumOf(sums, (sum) => sum) - refunded
        expect(moneyNow()).toBe(cash)
        expect(accountBalanceOf(getData(), ID)).toBe(soldTo(ID) - cash)
        expect(accountBalanceOf(getData(), OTHER)).toBe(soldTo(OTHER))
        expectBooksToAgree(getData(), getData().settings)
      }

      await takePayoutsBack()
      const before = withoutStamps(getData())
      // Each remaining sale is deleted and restored in turn, and the books must then match the one
      // picture taken before the loop, so no trace may build up from sale to sale.
      for (const { id } of salesNow()) {
        const deleted = await deleteInvoice(id)
        if (deleted) expect((await restoreInvoice(deleted)).leftOut).toEqual([])
        expect(withoutStamps(getData())).toEqual(before)
      }
    }),
    { numRuns: 100 },
  ))

describe('a sale whose money stayed as credit', () => {
  const credit = () => getData().entries?.[0]

  // One receipt of 20 000 covers two sales of 10 000 each, so deleting `a` alone leaves half of it
  // behind as credit.
  async function openWithTwoPaid(): Promise<string> {
    await openTestBusiness({
      customers: [aCustomer()],
      invoices: ['a', 'b'].map((id) => anInvoice({ id, number: id, date: isoDay() })),
    })
    return (await payCustomerAccount(ID, 20_000)).groupId ?? ''
  }

  it.each([
    {
      when: 'its receipt was voided',
      change: (groupId: string) => voidMoneyRecord({ kind: 'group', groupId }),
    },
    {
      when: 'a final invoice counts the credit',
      // Called after the deletion, because the credit entry it names does not exist before.
      change: () => seed({ closings: [aClosing({ entryIds: [credit()?.id ?? ''] })] }),
    },
  ])('comes back unpaid once $when', async ({ change }) => {
    const groupId = await openWithTwoPaid()
    const deleted = await deleteInvoice('a')
    await change(groupId)
    const { entries } = getData()
    expect((await (deleted && restoreInvoice(deleted)))?.leftOut).toHaveLength(1)
    expect(remainingBeforeOffset(getData(), 'a')).toBe(10_000)
    expect(getData().entries).toEqual(entries)
  })

  it('is paid by its receipt again, and what its credit had paid since asks for money', async () => {
    await openWithTwoPaid()
    const deleted = await deleteInvoice('a')
    const later = await saveInvoice(anInvoiceInput())
    // The credit of 10 000 left by `a` pays the new sale. Restoring `a` takes that money back, and
    // the new sale is then open for 10 000.
    expect(invoiceRemainingFor(getData(), later)).toBe(0)
    if (deleted) await restoreInvoice(deleted)
    expect(['a', 'b', later].map((id) => invoiceRemainingFor(getData(), id))).toEqual([0, 0, 10_000])
  })

  it('is not paid by the receipt of its former customer once that comes back from the trash', async () => {
    const groupId = await openWithTwoPaid()
    await seed({ customers: [aCustomer({ id: OTHER })] })
    await voidMoneyRecord({ kind: 'group', groupId })
    await saveInvoice(anInvoiceInput({ id: 'a', customerId: OTHER }))
    expect((await restoreTrash(await trashItems())).refused).toEqual([])
    // The restored receipt brings the first customer 20 000 against the 10 000 of `b`, the sale he
    // still has; hence -10 000. The other one owes the whole of `a`.
    expect([ID, OTHER].map((id) => accountBalanceOf(getData(), id))).toEqual([-10_000, 10_000])
    expect(sumOnReceipt(groupId)).toBe(20_000)
  })

  it('is paid from the credit of whoever has it, as a new one, while it is another’s and once it is his again', async () => {
    await openWithTwoPaid()
    const ahead = aPartyEntry({ partyId: OTHER, kind: 'credit', amount: -4_000 })
    await seed({ customers: [aCustomer({ id: OTHER })], entries: [ahead] })
    const standing = () => [ID, OTHER].map((id) => creditOf(id)).concat(invoiceRemainingFor(getData(), 'a'))
    const give = (customerId: string) => saveInvoice(anInvoiceInput({ id: 'a', customerId }))
    expect(standing()).toEqual([0, 4_000, 0])
    await give(OTHER)
    // The first customer's 10 000 comes back to him as credit, and the other's 4 000 pays what it
    // can of the sale, leaving 6 000.
    expect(standing()).toEqual([10_000, 0, 6_000])
    await give(ID)
    expect(standing()).toEqual([0, 4_000, 0])
    await give(OTHER)
    // The id starts with the one that settlingPayments gives to the spent credit. Deleting that
    // payment returns the 4 000 and opens the sale for the full 10 000.
    await deletePayment(`a-credit-${OTHER}-payment`)
    expect(standing()).toEqual([10_000, 4_000, 10_000])
  })

  it('takes its receipt’s number back, which was printed meanwhile', async () => {
    const groupId = await openWithTwoPaid()
    const deleted = await deleteInvoice('a')
    const number = await issueGroupReceipt(groupId)
    if (deleted) await restoreInvoice(deleted)
    // Both halves carry the number that was issued while one of them was only credit.
    expect(getData().payments?.map(({ receiptNumber }) => receiptNumber)).toEqual([number, number])
  })
})

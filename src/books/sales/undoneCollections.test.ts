/**
 * Money on an account, undone and restored in any order. The test keeps its own count of what each collection paid in
 * money and out of credit.
 */
import fc from 'fast-check'

import { creditOf } from '@/books/parties/credit'
import { addCredit } from '@/books/parties/entries'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { accountBalanceOf, invoiceRemainingFor } from '@/core/parties/remaining'
import { aCustomer, anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { payCustomerAccount } from './collect'

/** The first is the oldest. */
type Sale = { readonly total: number; readonly isProjects: boolean }

/**
 * One payment on account. The same position in money, credit and the list of sales means the same
 * sale, and surplus is what went beyond them all. An undone payment stays in the list with stands
 * false, so that a restore can find it.
 */
type Collected = {
  readonly groupId: string
  readonly money: readonly number[]
  readonly credit: readonly number[]
  readonly surplus: number
  stands: boolean
}

/**
 * Held for the project 'villa'. It counts in his credit and balance, but the model never spends it
 * on a sale.
 */
const ADVANCE_OF_PROJECT = 3

const aStep = fc.record({
  does: fc.constantFrom('advance', 'pay', 'pay all', 'undo', 'restore'),
  amount: fc.integer({ min: 1, max: 9 }),
})
const someSales = fc.array(fc.record({ total: fc.integer({ min: 1, max: 9 }), isProjects: fc.boolean() }), {
  minLength: 1,
  maxLength: 4,
})

/**
 * A model of the account that is kept beside the real one. Rests and credit are worked out from
 * the standing collections at each call, so undoing or restoring one takes no more than a change
 * of stands.
 */
function accountOf(sales: readonly Sale[]) {
  const collections: Collected[] = []
  let advances = 0
  const standing = () => collections.filter(({ stands }) => stands)
  const restOf = (at: number) =>
    (sales[at]?.total ?? 0) - sumOf(standing(), ({ money, credit }) => (money[at] ?? 0) + (credit[at] ?? 0))
  const rests = () => sales.map((_, at) => restOf(at))
  /** Beside the advance of his project. */
  const credit = () =>
    advances + sumOf(standing(), (each) => each.surplus - sumOf(each.credit, (part) => part))

  // Serves the oldest sale first: 5 among rests of 3 and 4 gives parts of 3 and 2. Credit can fall
  // below zero, and then nothing is shared out.
  function shareOut(amount: number, among: readonly number[]) {
    let left = Math.max(0, amount)
    const parts = among.map((rest) => {
      const part = Math.min(rest, left)
      left -= part
      return part
    })
    return { parts, left }
  }
  /** Whether he has to bring money for a sale that is no project's. */
  const isLacking = (among: readonly number[]) => {
    const { parts } = shareOut(credit(), among)
    return among.some((rest, at) => !sales[at]?.isProjects && rest > (parts[at] ?? 0))
  }

  return {
    collections,
    advance: (amount: number) => {
      advances += amount
    },
    collect(groupId: string, amount: number) {
      const before = rests()
      const { parts: money, left: surplus } = shareOut(amount, before)
      const after = before.map((rest, at) => rest - (money[at] ?? 0))
      const own = after.map((rest, at) => (sales[at]?.isProjects ? 0 : rest))
      // Credit is spent only by the payment that closes the gap. With a sale of 9 and a credit of
      // 4, paying 5 leaves 4, which the credit covers, so 4 is taken from it. Had the credit
      // covered the sale before, none would be spent.
      const isSettling = isLacking(before) && !isLacking(after)
      const fromCredit = isSettling ? own : own.map(() => 0)
      collections.push({ groupId, money, credit: fromCredit, surplus, stands: true })
    },
    /** Whether its sales still ask for all that it paid, and his credit still holds what it spent. */
    fits: ({ money, credit: spent, surplus }: Collected) =>
      rests().every((rest, at) => rest >= (money[at] ?? 0) + (spent[at] ?? 0)) &&
      credit() + surplus >= sumOf(spent, (part) => part),
    isOverspent: () => credit() + ADVANCE_OF_PROJECT < 0,
    figures: () => ({
      rests: rests(),
      credit: Math.max(0, credit() + ADVANCE_OF_PROJECT),
      balance: sumOf(rests(), (rest) => rest) - credit() - ADVANCE_OF_PROJECT,
    }),
  }
}

/**
 * Taken before the spy is set, or the mock would call itself without end.
 */
const clock = Date.now
let tick = 0

// Whether a debt was paid anew is told by the time.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick))

it('gives back and takes again what each payment on account was made of', () =>
  fc.assert(
    fc.asyncProperty(someSales, fc.array(aStep, { maxLength: 10, size: 'max' }), async (sales, steps) => {
      // Each run opens a business of its own. The ids are the positions of the sales in the model,
      // and the dates rise with them.
      await openTestBusiness({
        customers: [aCustomer()],
        invoices: sales.map(({ total, isProjects }, at) =>
          anInvoice({
            id: `${at}`,
            total,
            date: `2024-05-0${at + 1}`,
            projectId: isProjects ? 'villa' : undefined,
          }),
        ),
        entries: [aPartyEntry({ id: 'held', amount: -ADVANCE_OF_PROJECT, projectId: 'villa' })],
      })
      const account = accountOf(sales)
      for (const { does, amount } of steps) {
        if (does === 'advance') {
          await addCredit('customer', 'customer-1', -amount)
          account.advance(amount)
        } else if (does === 'pay' || does === 'pay all') {
          const paid = does === 'pay' ? amount : accountBalanceOf(getData(), 'customer-1')
          const { groupId } = await payCustomerAccount('customer-1', paid)
          if (groupId) account.collect(groupId, paid)
        } else {
          // An undo picks among the standing payments, a restore among the undone ones. The amount
          // only serves as a position from 0 to 2 here, and the step is skipped where nothing
          // stands at it.
          const collection = account.collections.filter(({ stands }) => stands === (does === 'undo'))[
            amount % 3
          ]
          if (!collection) continue
          const { groupId } = collection
          if (does === 'undo') await voidMoneyRecord({ kind: 'group', groupId })
          else {
            const items = (await trashItems()).filter(({ payload }) =>
              JSON.stringify(payload).includes(`"groupId":"${groupId}"`),
            )
            const { done, refused, notes } = await restoreTrash(items)
            // Asked while the model still counts the payment as undone, so stands may change only
            // afterwards.
            if (account.fits(collection)) expect({ refused, notes }).toEqual({ refused: [], notes: [] })
            else {
              // A restore that does not fit brings back the whole group or nothing, not a part of
              // it.
              expect([0, items.length]).toContain(done.length)
              // What was not collected since its deletion comes back beside the rest, and he has paid too much.
              if (done.length > 0) return
              continue
            }
          }
          collection.stands = does === 'restore'
        }
        const now = {
          rests: sales.map((_, at) => invoiceRemainingFor(getData(), `${at}`)),
          credit: creditOf('customer-1'),
          balance: accountBalanceOf(getData(), 'customer-1'),
        }
        // The fixed example ends here. On a sale of 9, payments of 9 and 5 leave a credit of 5;
        // with the first undone, the payment of 4 spends that credit. Undoing the payment of 5
        // puts it at -5, or -2 with the project's 3. Only the balance of 2 can then be compared,
        // not each sale.
        if (account.isOverspent()) {
          // What the undone credit had paid is owed again.
          expect(now.balance).toBe(account.figures().balance)
          expect(sumOf(now.rests, (rest) => rest) - now.credit).toBe(now.balance)
          return
        }
        expect(now).toEqual(account.figures())
      }
    }),
    {
      numRuns: 300,
      examples: [
        [
          [{ total: 9, isProjects: false }],
          [
            { does: 'pay', amount: 9 },
            { does: 'pay', amount: 5 },
            { does: 'undo', amount: 3 },
            { does: 'pay', amount: 4 },
            { does: 'undo', amount: 3 },
          ],
        ],
      ],
    },
  ))

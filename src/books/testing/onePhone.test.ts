/*
 * Plays histories of shop work on a single phone and checks the books against their laws. Two
 * tests draw random histories: one compares the phone's figures with those after the server has
 * answered, the other deletes documents and payments and restores them. The rest are fixed cases:
 * an edit that the database refuses, and a day's work on a slow line and in a demo. They all act
 * on the one open store that `getData` reads, so each run first opens or seeds its own books.
 */
import fc from 'fast-check'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { COLLECTIONS } from '@/core/books'
import { builtOnProblem } from '@/core/sales/builtOn'
import { duplicateNumbers } from '@/core/sales/documentNumbers'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { markShotsBuild, setDemoFlag } from '@/store/demo/demoMode'
import { seedStore } from '@/store/live/sync'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, takeRefusedWrites, writesAnswered } from '@/store/testing/testBusiness'
import { expectSoundBooks, figuresOf, stockShown } from './laws'
import { play, trashItems } from './play'
import { aHistoryOf, aSaleOf, aStep, OPENING_BOOKS, type Step } from './steps'

/**
 * An hour, far longer than a test may run, so work that waited for an answer would end in a
 * timeout.
 */
const NO_ANSWER_MS = 3_600_000

const aSetting = fc.record({
  decimals: fc.constantFrom(3, 2),
  role: fc.constantFrom('owner', 'manager'),
  line: fc.constantFrom('reachable', 'unreachable'),
})

async function playAll(history: readonly Step[]): Promise<void> {
  for (const step of history) {
    await play(step)
    // Checked after each step and not just at the end, so a failure points to the step that caused
    // it.
    expectSoundBooks(getData())
  }
}

/**
 * Deletes one document or payment, takes it out of the trash again and compares the figures with
 * those from before. Without a sure cost, the books need to be sound but not the same.
 */
async function expectUndoToGiveAllBack(
  docId: string,
  remove: (id: string) => Promise<unknown>,
  isCostSure: boolean,
) {
  const before = figuresOf(getData())
  // One that did not come back with its sale is there no more.
  if (!(await remove(docId))) return
  expectSoundBooks(getData())
  // The history may have left other things in the trash, so what is restored is picked by the id
  // of the deleted one.
  const { done, refused, notes } = await restoreTrash(
    (await trashItems()).filter((item) => item.docId === docId),
  )
  // It was paid from credit whose source is gone. That money does not come back, and he is told so.
  if (notes?.length || refused.some(({ message }) => message.includes('رصيد'))) {
    return expectSoundBooks(getData())
  }
  expect(done).toHaveLength(1)
  if (isCostSure) expect(figuresOf(getData())).toEqual(before)
  else expectSoundBooks(getData())
}

it('keeps the books sound after every step of any history, and the server ends with the same', () =>
  fc.assert(
    fc.asyncProperty(aSetting, aHistoryOf(aStep, 30), async ({ decimals, role, line }, history) => {
      await openTestBusiness({ ...OPENING_BOOKS, settings: { decimals } })
      if (role !== 'owner') await continueAs(role)
      // Set after the business is open and the role is taken, so only the history itself runs
      // without a line.
      await setDatabaseLine({ state: line })
      await playAll(history)
      const shown = figuresOf(getData())

      await setDatabaseLine({ state: 'reachable' })
      await writesAnswered()
      // What the phone showed before the answers has to stand after them too. With an unreachable
      // line, the whole history is sent only now.
      expect(figuresOf(getData())).toEqual(shown)
      expect(duplicateNumbers(getData().invoices)).toEqual([])
    }),
    { numRuns: 60 },
  ))

it('gives back the same balances, stock and journal when any document or payment is deleted and restored', () =>
  fc.assert(
    fc.asyncProperty(aHistoryOf(aStep, 20), async (history) => {
      await openTestBusiness(OPENING_BOOKS)
      // What is missing costs what is known at the time, and more may be known once another paper has gone.
      let isCostSure = true
      for (const step of history) {
        await play(step)
        // Once any stock has been below zero this stays false, even if later purchases fill it up
        // again.
        if (getData().catalog?.some(({ stock }) => stock < 0)) isCostSure = false
      }

      const { invoices = [], payments = [] } = getData()
      // Sales that others build on can't be deleted, so they are left out from the start.
      const free = invoices.filter(({ id }) => !builtOnProblem(invoices, id))
      for (const { id } of free) await expectUndoToGiveAllBack(id, deleteInvoice, isCostSure)
      // The list was read before the sales were deleted and restored, so a payment in it may be
      // gone by now.
      for (const { id } of payments) await expectUndoToGiveAllBack(id, deletePayment, isCostSure)
    }),
    { numRuns: 30 },
  ))

it('leaves stock and moves as they were when the database refuses the edit of a sale', async () => {
  await openTestBusiness(OPENING_BOOKS)
  await play(aSaleOf(2))
  await continueAs('cashier')
  await play({ does: 'editSale', pick: 0, lines: aSaleOf(9).lines, lowersPayments: false })

  expect(await takeRefusedWrites()).toHaveLength(1)
  // The sale of 2 left 18 of 20. Had the stock moved without the refused edit to 9, it would show
  // 11.
  expect(stockShown(getData()).rice).toBe(18)
  expectSoundBooks(getData())
})

describe('an ordinary day', () => {
  const date = '2024-05-07'
  const lines = [{ productId: 'oil', qty: 6, price: 8_000 }] as const
  // Rice goes from 20 to 15 and 14 with the two sales, to 15 with the edit from 5 to 4, to 16 with
  // the return, and to 17 when the second sale is deleted. Oil ends at the 25 that were counted,
  // whatever was bought before.
  const COUNTER_WORK: readonly Step[] = [
    { does: 'collect', customerId: 'salem', amount: 4_000, method: 'cash', date },
    aSaleOf(5, { paid: 1_000 }),
    aSaleOf(1),
    { does: 'editSale', pick: 0, lines: [{ productId: 'rice', qty: 4, price: 3_000 }], lowersPayments: true },
    { does: 'takeBack', pick: 0, qty: 1, refund: 3_000, restock: true, date },
    { does: 'pay', pick: 0, amount: 2_000, method: 'card', date },
    { does: 'buy', lines: [...lines], date, isPaid: true },
    { does: 'count', productId: 'oil', counted: 25, date },
    { does: 'deleteDocument', pick: 1 },
  ]

  it('waits for no answer of a slow line, not even for a member', async () => {
    await openTestBusiness(OPENING_BOOKS)
    await continueAs('manager')
    await setDatabaseLine({ state: 'slow', delayMs: NO_ANSWER_MS })

    await playAll(COUNTER_WORK)
    expect(stockShown(getData())).toEqual({ rice: 17, oil: 25 })
  })

  it('goes the same way in a demo', async () => {
    markShotsBuild()
    setDemoFlag(true)
    // Every collection gets an empty list first, and the opening books then replace those that
    // they fill.
    const empty = Object.fromEntries(COLLECTIONS.map((name) => [name, []]))
    seedStore({ ...empty, ...OPENING_BOOKS, settings: DEFAULT_SETTINGS })

    // The restored sale is the one of 1 that was deleted last, so rice falls from 17 to 16 and
    // number 2 is back.
    await playAll([...COUNTER_WORK, { does: 'restore', pick: 0 }])
    expect(stockShown(getData())).toEqual({ rice: 16, oil: 25 })
    expect(
      getData()
        .invoices?.map(({ number }) => number)
        .sort(),
    ).toEqual(['1', '2', 'R-3'])
  })
})

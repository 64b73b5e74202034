/*
 * Checks a cashier's drawer shift from its float to its count and later corrections, chiefly by
 * what the journal then says of cash and of what is missing. A fresh business with one shift,
 * opened by a cashier with 50,000, stands before each test. Tests begin signed in as that cashier,
 * so one that needs the owner switches with continueAsUser first. Sales and expenses reuse a fixed
 * id, so that a second write corrects the first instead of adding to it. Two tests cut the
 * database line, to see that what arrives late still counts in the right shift.
 */
import { saveExpense } from '@/books/expenses/saveExpense'
import { saveTransfer } from '@/books/money/transfers'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { drawerCount } from '@/core/till/drawer'
import { isoDay, isoTime } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getData, storedRow } from '@/store/state/snapshot'
import {
  auditEvents,
  continueAs,
  continueAsUser,
  openTestBusiness,
  seed,
  writesAnswered,
} from '@/store/testing/testBusiness'
import { keptJournal } from '@/store/views/kept/journal'
import { closeShift, correctShift, openShift, recordDrawerOpen } from './shifts'

/**
 * Serves both as the path of the books and as the uid that the owner's own writes carry.
 */
let shop: string
let shiftId: string

beforeEach(async () => {
  ;({ shop } = await openTestBusiness())
  const { uid } = await continueAs('cashier')
  shiftId = await openShift({ by: uid, byName: 'علي', float: 50_000, note: 'صباحية' })
})

it('gives a cashier the one shift that he has open, and a new one after it', async () => {
  const by = getData().shifts?.[0]?.openedBy ?? ''
  // Both calls find the open shift by its opener, whatever id each has made for itself, so neither
  // writes a row.
  expect(await Promise.all([openShift({ by, float: 0 }), openShift({ by, float: 0 })])).toEqual([
    shiftId,
    shiftId,
  ])
  await closeShift(shiftId, 0, 0)
  expect(await openShift({ by, float: 0 })).not.toBe(shiftId)
  expect(getData().shifts).toHaveLength(2)
})

it('closes once, and audits the shortfall with its approval', async () => {
  const approval = { id: 'approval', by: 'manager', byName: 'سالم' }
  await closeShift(shiftId, 950_000, 1_000_000, { approval })
  // This count would give a variance of 0, but closeShift returns early once closedAt is set: the
  // row keeps -50,000 and the trail its single event.
  await closeShift(shiftId, 1_000_000, 1_000_000)
  expect(storedRow('shifts', shiftId)).toMatchObject({ counted: 950_000, variance: -50_000, note: 'صباحية' })
  expect(await auditEvents()).toMatchObject([
    { action: 'shift.close', label: 'وردية علي', amount: -50_000, after: { counted: 950_000 }, approval },
  ])
})

/**
 * The fixed id makes a second call an edit: 30 bags come to 540,000, and calling again with 3
 * brings the same invoice down to 54,000.
 */
const sellBags = (qty: number) => {
  const paid = qty * 18_000
  const items = [anInvoiceLine({ qty, unitPrice: 18_000 })]
  return saveInvoice(anInvoiceInput({ id: 'bags', items, initialPaid: paid, paidInAll: paid }))
}

const spend = (tens: number) =>
  saveExpense({ id: 'milk', date: '2024-05-07', amount: tens * 10_000, method: 'cash' })

// What the right entry does to the cash: 3 bags at 18,000 bring in 54,000, and 3 tens of thousands
// spent take out 30,000.
it.each([
  { what: 'sale', write: sellBags, moved: 54_000 },
  { what: 'expense', write: spend, moved: -30_000 },
])(
  'holds what was counted, and misses nothing once a mistyped $what is corrected',
  async ({ write, moved }) => {
    // An account that comes to nothing is absent from the balances, so "nothing missing" reads as
    // undefined, not 0.
    const money = () => {
      const balances = balancesOf(journalOfLedger(getData()))
      return { cash: balances.get('cash'), missing: balances.get('cashVariance') }
    }
    const { uid } = await continueAsUser()
    const id = await openShift({ by: uid, float: 1_000_000 })
    await write(30)
    // For the sale, 1,054,000 is counted where the mistyped books expect 1,540,000, so 486,000 is
    // missing, which is 9 times 54,000. For the expense the same sum gives -270,000, a surplus.
    await closeShift(id, 1_000_000 + moved, 1_000_000 + 10 * moved)
    expect(money()).toEqual({ cash: moved, missing: 9 * moved })
    await write(3)
    expect(money()).toEqual({ cash: moved, missing: undefined })
    // Then he sees that he had counted wrong, too.
    await correctShift(id, { float: 1_000_000, counted: 995_000 + moved })
    // The corrected books expect 1,000,000 + moved, so this count is 5,000 short. correctShift
    // works out the expected sum itself and takes none from its caller.
    expect(money()).toEqual({ cash: moved - 5_000, missing: 5_000 })
  },
)

it.each([
  {
    what: 'a transfer',
    write: (drawerOf?: string) =>
      saveTransfer({ id: 'out', from: 'cash', to: 'bank', amount: 40_000, drawerOf }),
  },
  {
    what: 'an expense',
    write: (drawerOf?: string) =>
      saveExpense({ id: 'out', date: isoDay(), method: 'cash', amount: 40_000, drawerOf }),
  },
])('counts once what the owner takes out of a cashier’s drawer for $what', async ({ write }) => {
  const { openedBy: cashier = '' } = storedRow('shifts', shiftId) ?? {}
  const money = () => {
    const balances = balancesOf(keptJournal(getData()))
    return { cash: balances.get('cash'), missing: balances.get('cashVariance') }
  }
  const expected = () =>
    drawerCount(keptJournal(getData()), 50_000, '2024-05-07T08:00:00.000Z', undefined, cashier).expected

  await continueAsUser()
  await write()
  expect(expected()).toBe(50_000)
  // The same id again, now naming the drawer: the 40,000 leaves the cashier's 50,000 and is not
  // taken from the cash a second time.
  await write(cashier)
  expect(expected()).toBe(10_000)
  await closeShift(shiftId, 10_000, 10_000)
  expect(money()).toEqual({ cash: -40_000, missing: undefined })
})

it('finds nothing missing any more once the owner says after the close whose drawer he took it from', async () => {
  const { openedBy: drawerOf } = storedRow('shifts', shiftId) ?? {}
  const missing = () => balancesOf(keptJournal(getData())).get('cashVariance')
  const expense = { id: 'out', date: isoDay(), amount: 40_000, method: 'cash' }
  await continueAsUser()
  await saveExpense(expense)
  // The expense names no drawer yet, so the cashier seems to be short of 40,000.
  await closeShift(shiftId, 10_000, 50_000)
  expect(missing()).toBe(40_000)
  await saveExpense({ ...expense, drawerOf })
  expect(missing()).toBeUndefined()
  // An edit that knows nothing of drawers leaves it there.
  await saveExpense({ ...expense, note: 'قهوة' })
  expect(missing()).toBeUndefined()
  // A drawerOf that is given as undefined takes the expense out of the drawer again, unlike one
  // that is left out, as in the edit before.
  await saveExpense({ ...expense, drawerOf: undefined })
  expect(missing()).toBe(40_000)
})

it('takes what a cashier sold without a line into his drawer, though the owner has closed it meanwhile', async () => {
  // The opening of the shift has to reach the server before the line is cut, as the close below is
  // merged into that document there.
  await writesAnswered()
  await setDatabaseLine({ state: 'unreachable' })
  await sellBags(2)
  // The owner counted 50,000 + 36,000 for two bags that his books had not heard of, hence the
  // surplus. The closing time lies a second ahead, so that the sale falls within the shift.
  const closed = {
    closedAt: isoTime(Date.now() + 1_000),
    ...{ closedBy: shop, counted: 86_000, expected: 50_000, variance: 36_000, followsBooks: true },
  }
  await privilegedDb.transact((documents) =>
    documents.set(`users/${shop}/shifts/${shiftId}`, closed, { merge: true }),
  )
  await setDatabaseLine({ state: 'reachable' })
  await writesAnswered()
  expect(storedRow('shifts', shiftId)).toMatchObject(closed)
  // The row keeps its typed variance of 36,000, yet the journal shows no difference once the sale
  // has arrived to explain it.
  expect(balancesOf(keptJournal(getData())).get('cashVariance')).toBeUndefined()
})

// Before the unheard 100,000 arrives, these three look like a surplus of 40,000, an exact count
// and a shortfall of 10,000. All must end as the full sum taken.
it.each([60_000, 100_000, 110_000])(
  'misses the %d that a cashier takes of what the owner sells out of her drawer while she has no line',
  async (taken) => {
    const { openedBy } = storedRow('shifts', shiftId) ?? {}
    await continueAsUser()
    await sellBags(1)
    await continueAsUser(openedBy)
    await writesAnswered()
    await setDatabaseLine({ state: 'unreachable' })
    const sold = { invoiceId: 'bags', amount: 100_000, createdAt: isoTime(), createdBy: shop }
    // She knows of 50,000 + 18,000 only, while the drawer should hold 168,000. As it is shared and
    // she has no line, closeShift leaves out the booked sum rather than keep one that may be
    // incomplete.
    await closeShift(shiftId, 168_000 - taken, 68_000, { sharedWith: [shop] })
    await setDatabaseLine({ state: 'reachable' })
    await seed({ payments: [aPayment({ id: 'unheard', ...sold })] })
    expect(balancesOf(keptJournal(getData())).get('cashVariance')).toBe(taken)
  },
)

describe('a closed shift with a mistyped sum', () => {
  const found = () => balancesOf(journalOfLedger(getData())).get('cash')

  it('follows the right count and the right float, and keeps in the trail what was typed', async () => {
    await closeShift(shiftId, 500_000, 50_000)
    await continueAsUser()
    // Nothing was sold, so all the cash in the journal is the difference between the count and the
    // float.
    expect(found()).toBe(450_000)
    await correctShift(shiftId, { float: 50_000, counted: 50_000 })
    // Repeating the same correction changes no typed field and no variance, so it returns before
    // writing and the trail gets one edit, not two.
    await correctShift(shiftId, { float: 50_000, counted: 50_000 })
    expect(found()).toBeUndefined()
    expect(await auditEvents()).toMatchObject([
      { action: 'shift.close' },
      { action: 'edit', before: { counted: 500_000 }, after: { counted: 50_000, variance: 0 } },
    ])
    await correctShift(shiftId, { float: 60_000, counted: 50_000 })
    expect(found()).toBe(-10_000)
  })

  it('is corrected neither by its cashier nor while it is open, nor in a closed period', async () => {
    const correct = () => correctShift(shiftId, { float: 0, counted: 0 })
    await expect(correct()).rejects.toThrow('للمالك أو المدير')
    await continueAsUser()
    // On an open shift this resolves without writing anything; only the wrong role and the closed
    // period are refused with an error.
    await correct()
    await closeShift(shiftId, 500_000, 50_000)
    await seed({ settings: { booksClosedThrough: isoDay() } })
    await expect(correct()).rejects.toThrow('الدفاتر مقفلة')
    expect(storedRow('shifts', shiftId)).toMatchObject({ float: 50_000, counted: 500_000 })
  })
})

it('audits every opening of the drawer, and counts those of a shift', async () => {
  await recordDrawerOpen({ shiftId })
  await recordDrawerOpen({ shiftId })
  await recordDrawerOpen()
  expect(getData().shifts).toMatchObject([{ drawerOpens: 2 }])
  // An opening outside a shift is filed under "drawer". Sorting both sides keeps the check free of
  // the order of events and of where the generated id sorts.
  expect((await auditEvents()).map(({ docId }) => docId).sort()).toEqual([shiftId, shiftId, 'drawer'].sort())
})

import fc from 'fast-check'

import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { closeShift, openShift } from '@/books/till/shifts'
import { balancesOf } from '@/core/accounting/testing/laws'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { shiftCount } from '@/core/till/drawer'
import { isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { auditEvents, continueAs, continueAsUser, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { keptJournal } from '@/store/views/kept/journal'
import { useRepCash, useRepDay, useVanSheet } from '@/store/views/wholesale'
import { handOverRepCash } from './repCash'
import { bookVanShortfall, saveVanLoad } from './vanLoads'

const today = isoDay()
const STOCK = 1_000

/** In these tests the owner himself drives the van. */
let rep: string

async function openBusiness(): Promise<void> {
  const { owner } = await openTestBusiness({ catalog: [aProduct({ id: 'rice', stock: STOCK })] })
  rep = owner.uid
}

const dueNow = () => useRepCash.read(rep)?.due

async function handOver(counted = dueNow()?.expected ?? 0, due = dueNow()): Promise<string> {
  if (!due) throw new Error('His cash has not loaded')
  return handOverRepCash({ ...due, id: due.handoverId, repUid: rep, repName: 'علي', counted })
}

const sell = (qty: number, unitPrice: number) =>
  saveInvoice(
    anInvoiceInput({
      date: today,
      items: [anInvoiceLine({ productId: 'rice', qty, unitPrice })],
      paymentType: 'cash',
      initialPaid: qty * unitPrice,
      initialMethod: 'cash',
    }),
  )

/** A sale of this morning that his phone could not send until now. */
async function receiveLateSale(id: string, total: number): Promise<void> {
  const written = { createdBy: rep, createdAt: isoTime(Date.now() - 1) }
  await seed({
    invoices: [anInvoice({ id, date: today, total, items: [], ...written })],
    payments: [aPayment({ id, invoiceId: id, date: today, amount: total, method: 'cash', ...written })],
  })
}

it('keeps a handover as a closed shift, once, with its difference', async () => {
  await openBusiness()
  await sell(2, 5_000)
  const due = dueNow()
  await handOver(9_000, due)
  // On another phone, the sheet was open all the while.
  await handOver(8_000, due)
  expect(getData().shifts).toMatchObject([
    {
      openedBy: rep,
      openedByName: 'علي',
      repCash: true,
      float: 0,
      counted: 9_000,
      expected: 10_000,
      variance: -1_000,
    },
  ])
  expect(dueNow()?.expected).toBe(0)
  expect(await auditEvents()).toContainEqual(
    expect.objectContaining({ action: 'shift.close', label: 'تسليم نقدية المندوب علي', amount: -1_000 }),
  )
  await expect(handOver(-5)).rejects.toThrow('اكتب المبلغ المستلم.')
  await handOver(0)
  expect(getData().shifts).toHaveLength(2)
})

describe('the cash of a rep who sold for 10, in drawers that began with 5', () => {
  type Person = 'owner' | 'cashier' | 'rep'
  const FLOAT = 5_000

  const expectedIn = (id: string) => {
    const { shifts = [] } = getData()
    const shift = shifts.find((row) => row.id === id)
    return shift && shiftCount(keptJournal(getData()), shifts, shift).expected
  }
  const money = () => {
    const balances = balancesOf(keptJournal(getData()))
    return { cash: balances.get('cash'), missing: balances.get('cashVariance') }
  }

  type Day = {
    where: string
    open: Person[]
    into?: Person
    seller?: Person
    soldBefore?: boolean
    held: number[]
  }

  it.each<Day>([
    { where: 'in the drawer of the owner who takes it', open: ['owner', 'cashier'], held: [15_000, 5_000] },
    { where: 'in the cashier’s', open: ['owner', 'cashier'], into: 'cashier', held: [5_000, 15_000] },
    { where: 'in none while the owner has none open', open: ['cashier'], held: [5_000] },
    { where: 'no longer in his own', open: ['rep', 'owner'], held: [5_000, 15_000] },
    {
      where: 'not in his own where he sold before he opened it',
      open: ['rep', 'owner'],
      soldBefore: true,
      held: [5_000, 15_000],
    },
    {
      where: 'in that of an owner who sold before he opened it',
      open: ['owner'],
      seller: 'owner',
      soldBefore: true,
      held: [15_000],
    },
    { where: 'where it was if he is the owner', open: ['owner'], seller: 'owner', held: [15_000] },
  ])('counts $where', async ({ open, into, seller = 'rep', soldBefore, held }) => {
    await openBusiness()
    const people = {
      owner: rep,
      cashier: (await continueAs('cashier')).uid,
      rep: (await continueAs('cashier')).uid,
    }
    const openDrawers = () => Promise.all(open.map((who) => openShift({ by: people[who], float: FLOAT })))
    const early = soldBefore ? undefined : await openDrawers()
    await continueAsUser(people[seller])
    await sell(2, 5_000)
    await new Promise((resolve) => setTimeout(resolve, 2))
    const ids = early ?? (await openDrawers())
    await continueAsUser()

    const due = useRepCash.read(people[seller])?.due
    if (!due) throw new Error('His cash has not loaded')
    const taken = { ...due, id: due.handoverId, repUid: people[seller], counted: due.expected }
    await handOverRepCash({ ...taken, drawerOf: into && people[into] })

    expect(ids.map(expectedIn)).toEqual(held)
    // Whoever counts on a phone that knows nothing of the handover yet finds it over or short.
    for (const [place, id] of ids.entries()) await closeShift(id, held[place] ?? 0, FLOAT)
    expect(money()).toEqual({ cash: 10_000, missing: undefined })
  })

  it('leaves the drawer that took it with a sale that is taken back', async () => {
    await openBusiness()
    const { uid: seller } = await continueAs('cashier')
    const saleId = await sell(2, 5_000)
    await continueAsUser()
    const id = await openShift({ by: rep, float: FLOAT })
    const due = useRepCash.read(seller)?.due
    if (!due) throw new Error('His cash has not loaded')
    await handOverRepCash({ ...due, id: due.handoverId, repUid: seller, counted: 9_000 })
    expect(expectedIn(id)).toBe(14_000)
    // He gives the customer his 10 back, and 1 of them never came from the rep.
    await deleteInvoice(saleId)
    expect(expectedIn(id)).toBe(4_000)
    await closeShift(id, 4_000, 4_000)
    expect(money()).toEqual({ cash: -1_000, missing: 1_000 })
  })
})

it('does not ask an owner who starts to drive for what he sold in his shop', async () => {
  await openBusiness()
  const written = { date: '2024-05-07', createdBy: rep, createdAt: '2024-05-07T12:00:00.000Z' }
  await seed({
    invoices: [anInvoice({ id: 'old', items: [], total: 900_000, ...written })],
    payments: [aPayment({ id: 'old', invoiceId: 'old', amount: 900_000, method: 'cash', ...written })],
  })
  await saveVanLoad({ repUid: rep, load: { rice: 10 } })
  await sell(2, 5_000)
  expect(dueNow()?.expected).toBe(10_000)
})

it('agrees on any day: his cash is handed over or with him, and the shelf holds what the books say', async () => {
  const step = fc.oneof(
    fc.record({
      does: fc.constant('sell' as const),
      qty: fc.integer({ min: 1, max: 5 }),
      price: fc.integer({ min: 1, max: 9_000 }),
    }),
    fc.record({ does: fc.constant('late' as const), total: fc.integer({ min: 1, max: 9_000 }) }),
    fc.record({ does: fc.constant('handOver' as const), counted: fc.nat(9_000) }),
  )
  const day = fc.record({ steps: fc.array(step, { maxLength: 6 }), missing: fc.nat(3) })
  await fc.assert(
    fc.asyncProperty(day, async ({ steps, missing }) => {
      await openBusiness()
      const loaded = 50
      await saveVanLoad({ repUid: rep, load: { rice: loaded } })
      for (const [place, action] of steps.entries()) {
        if (action.does === 'sell') await sell(action.qty, action.price)
        else if (action.does === 'late') await receiveLateSale(`late-${place}`, action.total)
        else await handOver(action.counted)
      }
      const handedOver = sumOf(getData().shifts ?? [], ({ expected = 0 }) => expected)
      expect(handedOver + (dueNow()?.expected ?? 0)).toBe(useRepDay.read(rep)?.collected)

      const back = (useVanSheet.read(rep)?.sheet.rows[0]?.expected ?? 0) - missing
      await saveVanLoad({ repUid: rep, back: { rice: back } })
      const rows = useVanSheet.read(rep)?.sheet.rows ?? []
      await bookVanShortfall({ repUid: rep, repName: 'علي', date: today, rows })
      expect(productNow('rice')?.stock).toBe(STOCK - loaded + back)
      await expectStockToHold()
    }),
    { numRuns: 12 },
  )
})

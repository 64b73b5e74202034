/*
 * Sells for cash as a rep, hands that cash over, and compares what he still owes, what the drawers
 * should hold and what the journal says. Each handover starts from a due that is read beforehand;
 * its id names the shift that the handover is kept as, so the tests can replay an old due or use
 * two that overlap. Sales are also deleted, corrected or delivered late, after the cash was
 * counted, and neither the debt nor the missing cash may then be counted twice.
 */
import fc from 'fast-check'

import { payCustomerAccount } from '@/books/sales/collect'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { closeShift, correctShift, openShift } from '@/books/till/shifts'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aCustomer, anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { shiftCount } from '@/core/till/drawer'
import { aRoute } from '@/core/trade/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { auditEvents, continueAs, continueAsUser, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { keptJournal } from '@/store/views/kept/journal'
import { useCashLeftAtTill, useRepCash, useRepDay, useVanSheet } from '@/store/views/wholesale'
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

/**
 * Without arguments he hands over exactly what he owes. An earlier due can be passed to play a
 * phone whose sheet was opened before another handover.
 */
async function handOver(counted = dueNow()?.expected ?? 0, due = dueNow()): Promise<string> {
  if (!due) throw new Error('His cash has not loaded')
  return handOverRepCash({ ...due, id: due.handoverId, repUid: rep, repName: 'علي', counted })
}

/**
 * Paid in full and in cash, so what he owes grows by quantity times price: 2 at 5,000 make 10,000.
 */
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
  // The time lies a millisecond back, since he made the sale before it arrived.
  const written = { createdBy: rep, createdAt: isoTime(Date.now() - 1) }
  await seed({
    invoices: [anInvoice({ id, date: today, total, items: [], ...written })],
    payments: [aPayment({ id, invoiceId: id, date: today, amount: total, method: 'cash', ...written })],
  })
}

it('owes no cash twice that stayed with the customer when its sale was deleted', async () => {
  await openBusiness()
  await seed({ customers: [aCustomer()], invoices: ['a', 'b'].map((id) => anInvoice({ id, total: 5_000 })) })
  // One payment of 10,000 covers both sales of 5,000, and the whole of it is handed over next.
  await payCustomerAccount('customer-1', 10_000)
  await handOver()
  await deleteInvoice('a')
  // The 5,000 paid on the deleted sale stays in the customer's account as an entry, which must not
  // look like cash newly taken.
  expect(getData().entries).toHaveLength(1)
  expect(dueNow()?.expected).toBe(0)
})

it('keeps a handover as a closed shift, once, with its difference', async () => {
  await openBusiness()
  await sell(2, 5_000)
  // Read before the first handover and used for both, so both carry the same handover id.
  const due = dueNow()
  await handOver(9_000, due)
  // On another phone, the sheet was open all the while.
  await handOver(8_000, due)
  // The second count of 8,000 is dropped. The difference is 9,000 counted less 10,000 expected.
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
  // Zero is a valid count even with nothing due, and it is kept as a second shift; a negative
  // count is refused.
  await handOver(0)
  expect(getData().shifts).toHaveLength(2)
})

describe('the cash of a rep who sold for 10, in drawers that began with 5', () => {
  type Person = 'owner' | 'cashier' | 'rep'
  const FLOAT = 5_000

  // Worked out anew from the journal, so it follows handovers and deletions that came after the
  // drawer was opened.
  const expectedIn = (id: string) => {
    const { shifts = [] } = getData()
    const shift = shifts.find((row) => row.id === id)
    return shift && shiftCount(keptJournal(getData()), shifts, shift).expected
  }
  // A balance is undefined where the journal has none, so undefined for missing means that no cash
  // is short or over.
  const money = () => {
    const balances = balancesOf(keptJournal(getData()))
    return { cash: balances.get('cash'), missing: balances.get('cashVariance') }
  }

  // The amounts in held follow the order of open. Without into, no drawer is named for the
  // handover; without seller, the rep sells.
  type Day = {
    where: string
    open: Person[]
    into?: Person
    seller?: Person
    soldBefore?: boolean
    held: number[]
  }

  // A drawer starts with 5,000 and the sale brings 10,000, so 15,000 marks the drawer that counts
  // the cash and 5,000 one that does not.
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
    // The variable rep holds the owner's uid here, as in the whole file. The person called rep in
    // these cases is a second cashier.
    const people = {
      owner: rep,
      cashier: (await continueAs('cashier')).uid,
      rep: (await continueAs('cashier')).uid,
    }
    const openDrawers = () => Promise.all(open.map((who) => openShift({ by: people[who], float: FLOAT })))
    // The drawers open before the sale, unless the case wants him to sell first; then they open
    // after it.
    const early = soldBefore ? undefined : await openDrawers()
    await continueAsUser(people[seller])
    await sell(2, 5_000)
    // Times are kept in milliseconds, so without a pause a drawer opened next could bear the same
    // time as the sale.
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
    // The last argument of the closings was the bare float, what an outdated phone expects. The
    // books must still find nothing missing, and the cash is the 10,000 of the sale without the
    // floats.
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
    // The float of 5,000 plus the 9,000 that he really brought.
    expect(expectedIn(id)).toBe(14_000)
    // He gives the customer his 10 back, and 1 of them never came from the rep: now it is missing here.
    await deleteInvoice(saleId)
    // Of the 14,000, 10,000 go back to the customer and 4,000 are left, but the drawer still has
    // to answer for its float.
    expect(expectedIn(id)).toBe(5_000)
    await closeShift(id, 4_000, 5_000)
    // The sale is gone from the books, so the 1,000 that the rep never brought shows as cash below
    // zero, with the same amount as missing.
    expect(money()).toEqual({ cash: -1_000, missing: 1_000 })
  })
})

describe('a rep whose till drawer the owner counts before a sale of 24 arrives', () => {
  // The sale that arrives late is for 24,000. A surplus in the counted drawer of at least that
  // much covers it; with no surplus, the rep still has the money.
  it.each([
    { where: 'in the drawer', inDrawer: 24_000, owes: 0 },
    { where: 'there, with a coin too many', inDrawer: 24_500, owes: 0 },
    { where: 'with him, on the road', inDrawer: 0, owes: 24_000 },
  ])('owes $owes where that cash is $where', async ({ inDrawer, owes }) => {
    await openBusiness()
    const { uid } = await continueAs('cashier')
    await seed({ routes: [aRoute({ repUid: uid, createdAt: isoTime() })] })
    const dueFrom = () => useRepCash.read(uid)?.due
    const drawer = await openShift({ by: uid, float: 21_000 })
    await sell(2, 5_000)
    // Stamped before the drawer is closed, so the late sale belongs to that shift although it
    // arrives after the count.
    const written = { createdBy: uid, createdAt: isoTime(), date: today }
    await continueAsUser()
    // The phone that counts expects 31,000, the float of 21,000 and the sale of 10,000. It knows
    // nothing of the late sale.
    await closeShift(drawer, 31_000 + inDrawer, 31_000)
    expect(dueFrom()?.expected).toBe(0)

    await seed({
      invoices: [anInvoice({ id: 'late', total: 24_000, items: [], ...written })],
      payments: [aPayment({ id: 'late', invoiceId: 'late', amount: 24_000, method: 'cash', ...written })],
    })
    const due = dueFrom()
    // The count is looked at again once the sale is known: cash that seemed too much in the drawer
    // now pays for it, and is not asked of him a second time.
    expect(due?.expected).toBe(owes)
    if (due) await handOverRepCash({ ...due, id: due.handoverId, repUid: uid, counted: owes })
    expect(dueFrom()?.expected).toBe(0)
    const cash = () => balancesOf(keptJournal(getData())).get('cash')
    // For the coin too many this is 10,000 + 24,500 + 0 = 34,500; for the cash on the road, 10,000
    // + 0 + 24,000 = 34,000.
    expect(cash()).toBe(10_000 + inDrawer + owes)

    // The float had been mistyped.
    await correctShift(drawer, { float: 22_000, counted: 31_000 + inDrawer })
    // The count is the same but 1,000 more of it was float, so 1,000 less came from sales.
    expect(cash()).toBe(9_000 + inDrawer + owes)
    expect(dueFrom()?.expected).toBe(0)
  })
})

describe('a handover of 10 by a rep who', () => {
  const money = () => {
    const balances = balancesOf(keptJournal(getData()))
    return { cash: balances.get('cash'), missing: balances.get('cashVariance') }
  }
  // Saves the whole sale again at 1,000 a piece and fully paid, so the money of the sale changes
  // with its quantity.
  const changeQty = (id: string, qty: number) => {
    const sale = storedRow('invoices', id)
    if (!sale) throw new Error('No such sale')
    const items = sale.items.map((line) => ({ ...line, qty }))
    return saveInvoice(anInvoiceInput({ ...sale, items, paidInAll: qty * 1_000 }))
  }

  // After the correction 10,000 is due, so missing is 10,000 less the count: a count of 11,000
  // gives -1,000, and an exact one leaves no balance.
  it.each([
    { typed: 'typed 100 for a sale of 10', counted: 10_000, missing: undefined },
    { typed: 'typed 100, and lost 1', counted: 9_000, missing: 1_000 },
    { typed: 'typed 100, and had 1 too many', counted: 11_000, missing: -1_000 },
  ])('$typed misses no more once that is corrected', async ({ counted, missing }) => {
    await openBusiness()
    const id = await sell(100, 1_000)
    await handOver(counted)
    // Until the sale is corrected, the shortage is measured against the mistyped 100,000: a count
    // of 9,000 misses 91,000.
    expect(money()).toEqual({ cash: counted, missing: 100_000 - counted })
    await changeQty(id, 10)
    expect(money()).toEqual({ cash: counted, missing })
    // The handover already settled this sale, so lowering it must neither leave a debt nor create
    // a credit.
    expect(dueNow()?.expected).toBe(0)
  })

  it('gave it to somebody without a line, and then 30 to another, leaves both in the books', async () => {
    await openBusiness()
    await sell(10, 1_000)
    const first = dueNow()
    await sell(30, 1_000)
    // Read before either handover is written, so this due still includes the first 10,000 and
    // comes to 40,000.
    const second = dueNow()
    // Neither knew of the other.
    await handOver(10_000, first)
    await handOver(30_000, second)
    // The later sale gave the second due another handover id, so neither handover replaces the
    // other.
    expect(getData().shifts).toHaveLength(2)
    // The second handover alone looks 10,000 short of its 40,000. Together the two bring all of
    // it, so nothing may be missing.
    expect(money()).toEqual({ cash: 40_000, missing: undefined })
  })

  it('was written down as 100 is corrected by the owner', async () => {
    await openBusiness()
    await sell(10, 1_000)
    const id = await handOver(100_000)
    // A handover has no float, so the correction sets the count alone right.
    await correctShift(id, { float: 0, counted: 10_000 })
    expect(money()).toEqual({ cash: 10_000, missing: undefined })
    // The same shift is corrected in place: there is still one, and its difference is gone.
    expect(getData().shifts).toMatchObject([{ counted: 10_000, expected: 10_000, variance: 0 }])
    expect(dueNow()?.expected).toBe(0)
  })

  it('left the 20 of his own drawer in the shop misses none of them', async () => {
    await openBusiness()
    const { uid } = await continueAs('cashier')
    // This sale comes before his drawer is opened, so its 10,000 is on him and not in the drawer.
    await sell(10, 1_000)
    const drawer = await openShift({ by: uid, float: 5_000 })
    await sell(20, 1_000)
    // Expected are 5,000 of float and 20,000 of sales; 1,000 is missing from the count.
    await closeShift(drawer, 24_000, 25_000)
    await continueAsUser()

    // The 10,000 from before the drawer plus the 24,000 counted, less the float of 5,000.
    expect(useRepCash.read(uid)?.due.expected).toBe(29_000)
    const withoutTill = useCashLeftAtTill.read(uid)
    if (!withoutTill) throw new Error('He owes nothing of his drawer')
    const { due, leftAtTill } = withoutTill
    // Without the 19,000 that stayed in the shop, the first sale is what he has on him.
    expect(due.expected).toBe(10_000)
    await handOverRepCash({ ...due, id: due.handoverId, repUid: uid, counted: 10_000, leftAtTill })
    // The cash includes the 19,000 that never left the shop. The 1,000 missing is the shortage of
    // his drawer, booked once.
    expect(money()).toEqual({ cash: 29_000, missing: 1_000 })
    expect(useRepCash.read(uid)?.due.expected).toBe(0)
    expect(useCashLeftAtTill.read(uid)).toBeUndefined()
    // The drawer's own shift is marked as left in the shop, and the trail records that as an edit
    // of it.
    expect(await auditEvents()).toContainEqual(
      expect.objectContaining({
        ...{ action: 'edit', docId: drawer },
        after: expect.objectContaining({ leftInShop: true }),
      }),
    )
  })
})

it('does not ask an owner who starts to drive for what he sold in his shop', async () => {
  await openBusiness()
  // An old sale from before his first van load, in the same person's name and paid in cash.
  const written = { date: '2024-05-07', createdBy: rep, createdAt: '2024-05-07T12:00:00.000Z' }
  await seed({
    invoices: [anInvoice({ id: 'old', items: [], total: 900_000, ...written })],
    payments: [aPayment({ id: 'old', invoiceId: 'old', amount: 900_000, method: 'cash', ...written })],
  })
  await saveVanLoad({ repUid: rep, load: { rice: 10 } })
  await sell(2, 5_000)
  // The 900,000 from before the load is left out; the 10,000 sold after it is due.
  expect(dueNow()?.expected).toBe(10_000)
})

it('agrees on any day: his cash is handed over or with him, and the shelf holds what the books say', async () => {
  // Counts are drawn without regard to what is due, so handovers come out short, over, or with
  // nothing owed.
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
      // A new business for each run, so that no cash or stock of the last one carries over.
      await openBusiness()
      // Six steps sell at most 30, so the van cannot run empty, and up to 3 may still go missing
      // from the 20 or more that are left.
      const loaded = 50
      await saveVanLoad({ repUid: rep, load: { rice: loaded } })
      for (const [place, action] of steps.entries()) {
        if (action.does === 'sell') await sell(action.qty, action.price)
        else if (action.does === 'late') await receiveLateSale(`late-${place}`, action.total)
        else await handOver(action.counted)
      }
      // Adds what was expected and not what was counted: a wrong count is a difference of that
      // shift and must not change what he collected.
      const handedOver = sumOf(getData().shifts ?? [], ({ expected = 0 }) => expected)
      expect(handedOver + (dueNow()?.expected ?? 0)).toBe(useRepDay.read(rep)?.collected)

      // Brings back a few pieces fewer than the sheet expects, which is the shortfall booked
      // below.
      const back = (useVanSheet.read(rep)?.sheet.rows[0]?.expected ?? 0) - missing
      await saveVanLoad({ repUid: rep, back: { rice: back } })
      const rows = useVanSheet.read(rep)?.sheet.rows ?? []
      await bookVanShortfall({ repUid: rep, repName: 'علي', date: today, rows })
      // With 10 sold and 2 missing, 38 come back and the shelf holds 1,000 - 50 + 38 = 988.
      // Booking the shortfall must not take those 2 off the shelf again.
      expect(productNow('rice')?.stock).toBe(STOCK - loaded + back)
      await expectStockToHold()
    }),
    { numRuns: 12 },
  )
})

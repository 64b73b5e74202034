/*
 * Checks how goods picked for return are spread over the sales they came from, how a pick steps up
 * and down, and how much money to hand back for them. The picking tests share `offerOf`, which
 * builds one group out of two sales of the same item. The refund test runs a table of accounts
 * through whole returns: each one is worked out, then stored with its refund and any discount that
 * ended, so that the next starts from the account it left. That order matters, as a later refund
 * depends on what the earlier ones settled.
 */
import { customerBalance } from '@/core/parties/balances'
import { withCover } from '@/core/parties/covered'
import { discountBack } from '@/core/parties/discountOnAccount'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { withDues } from './dues'
import { deriveAll } from './paymentState'
import {
  NO_PICK,
  type OfferedGroup,
  pickedGoods,
  proposedRefund,
  type ReturnPick,
  returnTotals,
  steppedPick,
  unpaidOf,
  withUnitToggled,
  worthBySale,
} from './returnPicks'
import { groupReturnable, returnableLines } from './returns'

const device = (id: string) => ({ id, serial: id })

/** One item, sold twice. The devices are out on the sale named by `on`. */
function offerOf(newer: number, older: number, on = 'older', devices: string[] = []): OfferedGroup {
  const sales = [
    anInvoice({ id: 'older', date: '2024-05-01', items: [anInvoiceLine({ qty: older })] }),
    anInvoice({ id: 'newer', date: '2024-05-02', items: [anInvoiceLine({ qty: newer })] }),
  ]
  const [group] = groupReturnable(returnableLines(sales, 'customer-1'))
  if (!group) throw new Error('Nothing was sold.')
  return { group, out: devices.map((id) => ({ unit: device(id), invoiceId: on, lineIndex: 0, number: '1' })) }
}

it.each([
  {
    takes: 'the newest sale first',
    offer: offerOf(2, 5),
    pick: { qty: 3, units: [] },
    taken: { newer: 2, older: 1 },
    units: {},
  },
  {
    takes: 'a device off its own line, and names no device on the other',
    offer: offerOf(2, 1, 'older', ['A']),
    pick: { qty: 2, units: ['A'] },
    taken: { newer: 1, older: 1 },
    units: { 'newer#0': [], 'older#0': [device('A')] },
  },
  {
    takes: 'plain quantity off a line without devices, though that is the older',
    offer: offerOf(2, 1, 'newer', ['A', 'B']),
    pick: { qty: 1, units: [] },
    taken: { older: 1 },
    units: { 'older#0': [] },
  },
])('a return takes $takes', ({ offer, pick, taken, units }) => {
  // With A picked out of a quantity of 2, A takes 1 off the older line, and the 1 that is left
  // comes off the newer line, which has no devices. That line still gets an empty list, while an
  // offer without any devices names no lines at all.
  const goods = pickedGoods([offer], new Map([[offer.group.key, pick]]))
  expect(Object.fromEntries(goods.allocations.map(({ invoiceId, qty }) => [invoiceId, qty]))).toEqual(taken)
  expect(goods.units).toEqual(units)
})

it('keeps every line of damaged goods out of the stock', () => {
  const offer = offerOf(1, 1)
  // Two pieces need both sales, so the one flag of the pick has to reach two lines.
  const { restock } = pickedGoods(
    [offer],
    new Map([[offer.group.key, { qty: 2, units: [], restock: false }]]),
  )
  expect(restock).toEqual({ 'newer#0': false, 'older#0': false })
})

/**
 * Each step starts from the pick that the last one left, as taps do. A state is written as its
 * quantity and then its devices: `2AB` is two pieces, A and B.
 */
function walk(offer: OfferedGroup, steps: number[]): string[] {
  let pick: ReturnPick = NO_PICK
  return steps.map((step) => {
    pick = steppedPick(pick, pick.qty + step, offer)
    return `${pick.qty}${pick.units.join('')}`
  })
}

it('steps within what is left, and gives up plain quantity before a device', () => {
  // Of 2.5 pieces the third tap adds only the half that is left. Going down from there keeps the
  // half, until 0.5 less 1 stops at 0.
  expect(walk(offerOf(2, 0.5), [1, 1, 1, -1, -1, -1])).toEqual(['1', '2', '2.5', '1.5', '0.5', '0'])
  // Three pieces with two devices: the third tap finds no further device and adds plain quantity,
  // which is the first to go on the way down.
  expect(walk(offerOf(1, 2, 'older', ['A', 'B']), [1, 1, 1, -1, -1, -1])).toEqual([
    '1A',
    '2AB',
    '3AB',
    '2AB',
    '1A',
    '0',
  ])
})

it('steps by whole packs', () => {
  const { group, out } = offerOf(19, 0)
  const inPacks = { out, group: { ...group, pack: { unit: 'كرتون', per: 12 } } }
  // The target counts packs, not pieces. Of 19 pieces only one pack of 12 is whole, so targets of
  // 2 and 3 stop at 12 as well, and the 7 loose pieces stay out.
  expect([1, 2, 3].map((target) => steppedPick(NO_PICK, target, inPacks).qty)).toEqual([12, 12, 12])
})

it('counts a device in and out with its tick', () => {
  const ticked = withUnitToggled({ qty: 1, units: ['A'] }, 'B')
  expect(ticked).toEqual({ qty: 2, units: ['A', 'B'] })
  expect(withUnitToggled(ticked, 'A')).toEqual({ qty: 1, units: ['B'] })
})

type Account = {
  readonly who: string
  /**
   * In money, for the sale of 100. Absent means paid in full.
   */
  readonly paid?: number
  /** Out of his credit, besides. */
  readonly fromCredit?: number
  /** Of another sale, of which he has paid nothing. */
  readonly other?: number
  /**
   * Written after the sale unless an entry brings its own `createdAt`. An amount below zero is in
   * the customer's favour.
   */
  readonly entries?: readonly Partial<PartyEntry>[]
  /** For goods of 100, which he brings back in so many parts. */
  readonly refunds: readonly number[]
  /** The adjustment stood for something that he gave, or was on the goods that come back first. */
  readonly discount?: 'stays' | 'alone'
  /** What he owes in the end. */
  readonly after?: number
}

const waived = (amount: number) => ({ kind: 'adjustment', amount: -amount }) as const

/**
 * Where he owes 20 for another sale, the first half of the goods is worth 50 and pays that off,
 * which leaves 30. The second half then finds no debt and gives 50. With 20 off the goods
 * themselves, each half loses 10 and gives 40, or the first bears all 20 and gives 30.
 */
const ACCOUNTS: readonly Account[] = [
  { who: 'owes more than they are worth', other: 180, refunds: [0, 0], after: 80 },
  { who: 'owes part of it', other: 20, refunds: [30, 50] },
  { who: 'is in credit', entries: [{ amount: -10 }], refunds: [50, 50], after: -10 },
  { who: 'got 20 off', paid: 80, entries: [waived(20)], refunds: [40, 40] },
  {
    who: 'got 20 off, on what comes back first',
    paid: 80,
    entries: [waived(20)],
    discount: 'alone',
    refunds: [30, 50],
  },
  { who: 'got 20 off, and owes 30', paid: 50, entries: [waived(20)], refunds: [10, 40] },
  {
    who: 'got 20 off, and has credit',
    paid: 80,
    entries: [waived(20), { amount: -70 }],
    refunds: [40, 40],
    after: -70,
  },
  {
    who: 'gave a lamp worth 20',
    paid: 80,
    entries: [waived(20)],
    discount: 'stays',
    refunds: [50, 30],
    after: -20,
  },
  {
    who: 'had credit before he bought',
    paid: 0,
    entries: [{ ...waived(100), createdAt: '2024-01-01T08:00:00Z' }],
    refunds: [0, 0],
    after: -100,
  },
  { who: 'got 20 off, and owes another sale', paid: 80, other: 40, entries: [waived(20)], refunds: [40] },
  {
    who: 'got 20 off, and owes 40 for another',
    paid: 80,
    other: 40,
    entries: [waived(20)],
    refunds: [0, 40],
  },
  {
    who: 'got 20 off, and owes more for another',
    paid: 80,
    other: 300,
    entries: [waived(20)],
    refunds: [0, 0],
    after: 220,
  },
  { who: 'had it all waived', paid: 0, entries: [waived(100)], refunds: [0, 0] },
  {
    who: 'never paid, but has money',
    paid: 0,
    entries: [waived(100), { amount: -300 }],
    refunds: [0, 0],
    after: -300,
  },
  { who: 'paid it out of his credit', paid: 0, fromCredit: 100, refunds: [0, 0], after: -100 },
  { who: 'paid 60 out of his credit', paid: 40, fromCredit: 60, refunds: [0, 40], after: -60 },
  { who: 'paid 30 out of his credit and owes 30', paid: 40, fromCredit: 30, refunds: [0, 40], after: -30 },
  {
    who: 'paid 60 out of his credit, and owes another sale',
    paid: 40,
    fromCredit: 60,
    other: 30,
    refunds: [40],
    after: -30,
  },
  { who: 'had another sale waived', other: 70, entries: [waived(70)], refunds: [50, 50] },
]

it.each(ACCOUNTS)('proposes to hand back $refunds to one who $who', (account) => {
  const { paid = 100, fromCredit = 0, other = 0, refunds, discount = 'ends', after = 0 } = account
  // The sale is 2 pieces at 50. Two refunds bring back one piece each, and a single refund brings
  // back both at once.
  const qty = 2 / refunds.length
  const line = anInvoiceLine({ qty: 2, unitPrice: 50 })
  const documents = [
    anInvoice({ id: 'other', date: '2024-05-08', total: other }),
    anInvoice({ id: 'sale', items: [line], createdAt: '2024-05-08T08:00:00Z' }),
  ]
  const payments = [
    aPayment({ invoiceId: 'sale', amount: paid }),
    aPayment({ id: 'credit', invoiceId: 'sale', amount: fromCredit, fromBalance: true }),
  ]
  // The entry is spread last, so that its own `createdAt` wins over the hour after the sale. One
  // account needs this for credit that is older than the sale.
  const entries = (account.entries ?? []).map((entry, at) =>
    aPartyEntry({ id: `${at}`, createdAt: '2024-05-08T09:00:00Z', ...entry }),
  )
  const allocations = [{ invoiceId: 'sale', lineIndex: 0, qty }]
  // Worked out anew for each return, from copies, because the three lists grow in place below.
  const hisAccount = () => withCover(withDues(deriveAll([...documents], [...payments])), [...entries])

  const proposed = refunds.map((_, at) => {
    const id = `back-${at}`
    // Taken before this return is stored: the debt and the worth of the goods must be those from
    // which the refund is proposed.
    const rows = hisAccount()
    const offered = groupReturnable(returnableLines([...documents], 'customer-1')).map((group) => ({
      group,
      out: [],
    }))
    const { total } = returnTotals(allocations, offered, rows, 3)
    const worths = worthBySale(allocations, offered, rows, 3)
    const books = { invoices: rows, payments: [...payments], entries: [...entries] }
    const back = discountBack(worths, books, 3)
    // A discount that stays ends by nothing. Otherwise `discount` names which of the two amounts
    // in `back` applies.
    const endedDiscount = discount === 'stays' ? 0 : back[discount]
    const debt = customerBalance(rows, entries)
    const refund = proposedRefund(total, unpaidOf(worths, { rows, payments }), { debt, endedDiscount })
    const items = [{ ...line, qty, sourceId: 'sale', sourceLine: 0 }]
    const createdAt = `2024-05-08T1${at}:00:00Z`
    documents.push(anInvoice({ id, type: 'return', date: '2024-05-08', items, createdAt }))
    // The refund is booked against the return, not the sale, so the next round sees the goods as
    // back and their money as handed out.
    payments.push(aPayment({ id, invoiceId: id, amount: refund, createdAt }))
    const ended = { kind: 'adjustment', amount: endedDiscount, returnId: id, createdAt } as const
    // Above zero, this entry takes back the part of the waiver that went with the goods. Without
    // it the customer would keep a discount on what he no longer has.
    if (endedDiscount) entries.push(aPartyEntry({ id, ...ended }))
    return refund
  })
  expect(proposed).toEqual(refunds)
  // The refunds alone could be right while the books are not. With 60 of the 100 paid from credit,
  // he gets 0 and then 40 in money, and the 60 must stand as credit again, at -60.
  expect(customerBalance(hisAccount(), entries)).toBe(after)
})

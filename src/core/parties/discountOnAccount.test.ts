/*
 * Checks how much of a discount given on the account still belongs to a sale after goods came
 * back, were exchanged or had their price corrected. The helpers build sales, returns and the
 * entries that end a part of the discount, and the tests put them into books for `discountBack` or
 * `discountOnAccount`. Time carries the story: the code rebuilds the account as it stood before a
 * return by comparing `createdAt`, so the hours given to the fixtures decide the results.
 */
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { discountBack, discountOnAccount } from './discountOnAccount'

/**
 * Moments are compared as text, so an hour needs two digits: 9 would sort after 10.
 */
const at = (hour: number) => ({ createdAt: `2024-05-08T${hour}:00:00Z` })

const soldOn = (id: string, hour: number, qty: number) =>
  anInvoice({ id, total: qty * 28, items: [anInvoiceLine({ qty, unitPrice: 28 })], ...at(hour) })

/**
 * `ended` is what the return takes back of the discount. It becomes an adjustment above zero that
 * names the return, where a discount is below zero.
 */
type Back = {
  readonly bags?: number
  readonly boxes?: number
  readonly paidOut?: number
  readonly ended: number
}

/**
 * `nth` sets both the id and the hour, from 14 on, so that a return comes after the waivers of
 * hour 13 and after the returns before it.
 */
function cameBack({ bags = 0, boxes = 0, paidOut = 0, ended }: Back, nth: number) {
  const id = `back-${nth}`
  const lines = [
    { sourceId: 'bags', qty: bags },
    { sourceId: 'boxes', qty: boxes },
  ].filter(({ qty }) => qty > 0)
  const items = lines.map((line) => anInvoiceLine({ ...line, sourceLine: 0, unitPrice: 28 }))
  const stamp = at(14 + nth)
  return {
    invoice: anInvoice({ id, type: 'return', total: (bags + boxes) * 28, items, ...stamp }),
    payment: aPayment({ id, invoiceId: id, amount: paidOut, ...stamp }),
    entry: aPartyEntry({ id, kind: 'adjustment', amount: ended, returnId: id, ...stamp }),
  }
}

/**
 * Ten of 100 bags are worth 280 of 2800, and so end 30 of the 300.
 */
const TENTH = { bags: 10, ended: 30 }

// `ends` is the share by worth: 300 * 280 / 2800 = 30 at first, and 270 * 280 / 2520 = 30 after a
// tenth has come back. `alone` is held to the 280 that the goods are worth, or to what is left. In
// the fourth case 300 + 80 less 110 leaves 270, all on the bags, as no boxes remain. In the last,
// 300 - 280 leaves 20, whose share of 2.2 is told as 2.
it.each([
  { when: 'nothing came back before', before: [], discount: { left: 300, ends: 30, alone: 280 } },
  {
    when: 'a tenth was paid out',
    before: [{ ...TENTH, paidOut: 250 }],
    discount: { left: 270, ends: 30, alone: 270 },
  },
  {
    when: 'a tenth went off what he owes elsewhere, twice',
    before: [TENTH, TENTH],
    discount: { left: 240, ends: 30, alone: 240 },
  },
  {
    when: 'all of another sale came back with a tenth',
    before: [{ bags: 10, boxes: 10, paidOut: 450, ended: 110 }],
    discount: { left: 270, ends: 30, alone: 270 },
  },
  {
    when: 'the discount was on ten others alone',
    before: [{ bags: 10, ended: 280 }],
    discount: { left: 20, ends: 2, alone: 20 },
  },
])('of 300 off 100 bags, ten more take back their share, where $when', ({ before, discount }) => {
  // `map` hands over the index as `nth`, so two equal returns still get ids and hours of their
  // own.
  const returns = before.map(cameBack)
  const books = {
    invoices: [
      soldOn('bags', 10, 100),
      soldOn('boxes', 11, 10),
      soldOn('open', 12, 50),
      ...returns.map(({ invoice }) => invoice),
    ],
    payments: [
      aPayment({ id: 'bags', invoiceId: 'bags', amount: 2_500, ...at(10) }),
      aPayment({ id: 'boxes', invoiceId: 'boxes', amount: 200, ...at(11) }),
      ...returns.map(({ payment }) => payment),
    ],
    entries: [
      aPartyEntry({ id: 'bags', kind: 'adjustment', amount: -300, ...at(13) }),
      aPartyEntry({ id: 'boxes', kind: 'adjustment', amount: -80, ...at(13) }),
      ...returns.map(({ entry }) => entry),
    ],
  }
  // The ten bags about to come back are given by their worth alone, 10 * 28, and are not in the
  // books yet.
  expect(discountBack([['bags', 280]], books, 3)).toEqual(discount)
})

// The discount moves only as far as the bags that stay cannot carry it. With all 2800 back, none
// can stay on them, so 300 goes over. With 280 back, the remaining 2520 still holds the whole 300.
it.each([
  { goods: 'all of them', back: 100, price: 2_800, left: { bags: 0, 'swap-sale': 300 } },
  { goods: 'ten for cheaper ones', back: 10, price: 100, left: { bags: 300, 'swap-sale': 0 } },
])('stays on bags, or goes over to what was given for them in an exchange of $goods', (exchange) => {
  const { back, price, left } = exchange
  // Nothing is ended here: the code knows the return as an exchange by the id of the sale made
  // with it, hence `swap` and `swap-sale`.
  const { invoice } = cameBack({ bags: back, ended: 0 }, 0)
  // No more can pass from the old sale to the new one than the 2500 that he paid.
  const paid = Math.min(price, 2_500)
  const books = {
    invoices: [
      soldOn('bags', 10, 100),
      { ...invoice, id: 'swap' },
      anInvoice({ id: 'swap-sale', source: 'exchange', total: price, ...at(14) }),
    ],
    payments: [
      aPayment({ id: 'bags', invoiceId: 'bags', amount: 2_500, ...at(11) }),
      aPayment({ id: 'back', invoiceId: 'swap', amount: paid, ...at(14) }),
      aPayment({ id: 'given', invoiceId: 'swap-sale', amount: paid, ...at(14) }),
    ],
    entries: [aPartyEntry({ id: 'bags', kind: 'adjustment', amount: -300, ...at(12) })],
  }
  expect({
    bags: discountOnAccount(books, 'bags'),
    'swap-sale': discountOnAccount(books, 'swap-sale'),
  }).toEqual(left)
})

it('counts what was waived after goods of two sales had come back together', () => {
  const { invoice, entry } = cameBack({ bags: 1, boxes: 1, ended: 300 }, 0)
  const waivedAt = (hour: number) =>
    aPartyEntry({ id: `${hour}`, kind: 'adjustment', amount: -300, ...at(hour) })
  // The return at hour 14 ends 300, as much as was waived at 13. What the bags still have comes
  // from the 300 waived at 15.
  const books = {
    invoices: [soldOn('bags', 10, 100), soldOn('boxes', 11, 10), invoice],
    entries: [waivedAt(13), entry, waivedAt(15)],
  }
  expect(discountOnAccount(books, 'bags')).toBe(300)
})

it('stays on the goods that he still has, and not on older ones that were paid in full, once he has paid for them without it', () => {
  const { invoice, entry } = cameBack({ bags: 5, ended: 15 }, 0)
  const books = {
    invoices: [soldOn('chairs', 10, 10), soldOn('bags', 11, 10), soldOn('boxes', 13, 10), invoice],
    payments: [
      aPayment({ id: 'chairs', invoiceId: 'chairs', amount: 280, ...at(10) }),
      aPayment({ id: 'bags', invoiceId: 'bags', amount: 200, ...at(13) }),
    ],
    entries: [aPartyEntry({ id: 'waived', kind: 'adjustment', amount: -30, ...at(12) }), entry],
  }
  // Half of the bags came back, so 15 of the 30 stays, although the 200 paid is more than the 140
  // that the other half is worth. The boxes were sold after the waiver and get none.
  expect(['chairs', 'bags', 'boxes'].map((id) => discountOnAccount(books, id))).toEqual([0, 15, 0])
})

describe('a discount on a sale whose price was corrected', () => {
  // Of 100, he paid 90, and 10 were waived.
  const paid = aPayment({ id: 'bags', invoiceId: 'bags', amount: 90, ...at(11) })
  const waived = aPartyEntry({ id: 'waived', kind: 'adjustment', amount: -10, ...at(12) })
  // A correction changes the price but keeps the hour of the sale, so the books look as if it had
  // been sold at the new price from the start.
  const bagsAt = (unitPrice: number) =>
    anInvoice({
      id: 'bags',
      total: 10 * unitPrice,
      items: [anInvoiceLine({ qty: 10, unitPrice })],
      ...at(10),
    })

  it('is still on the other half where the price fell after one half had come back', () => {
    // The half came back at the old price, 45 paid out and 5 ended making 50. Below, its total is
    // set to 5 * 8 = 40 to match the corrected sale.
    const { invoice, payment, entry } = cameBack({ bags: 5, paidOut: 45, ended: 5 }, 0)
    const books = {
      invoices: [bagsAt(8), { ...invoice, total: 40 }],
      payments: [paid, payment],
      entries: [waived, entry],
    }
    expect(discountOnAccount(books, 'bags')).toBe(5)
  })

  it('stays on it where a later sale could use it', () => {
    // At 80 the sale is overpaid by the 90 alone, and the boxes are open. The waiver is older than
    // the boxes, so it must not pass to them.
    const books = { invoices: [bagsAt(8), soldOn('boxes', 13, 10)], payments: [paid], entries: [waived] }
    expect(discountOnAccount(books, 'bags')).toBe(10)
    expect(discountOnAccount(books, 'boxes')).toBe(0)
  })

  it('is found where it took off what he had been paid out in between', () => {
    // The sale is paid in full with 100, so the 10 he owes comes from this payout. The waiver
    // clears that, and still counts as a discount on the bags.
    const paidOut = aPartyEntry({ id: 'out', kind: 'credit', amount: 10, ...at(11) })
    const books = {
      invoices: [bagsAt(10)],
      payments: [{ ...paid, amount: 100 }],
      entries: [paidOut, waived],
    }
    expect(discountOnAccount(books, 'bags')).toBe(10)
  })
})

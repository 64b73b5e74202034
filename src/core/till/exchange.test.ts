/*
 * Checks what an exchange of goods comes to: how the worth brought back, the worth taken and the
 * cash that may go out again become figures, and how those figures become the sentences shown. The
 * figures are worked out first, and the wording functions read nothing but them and the customer's
 * debt. Further down, the worth itself is derived from sale invoices, through what is left on
 * their lines after earlier returns. The `String` passed as the money formatter keeps the expected
 * sentences free of currency format.
 */
import { packLine } from '@/core/catalogue/packs'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { linesLeftOn } from '@/core/sales/voidPlan'
import {
  backTotal,
  differenceLine,
  exchangeFigures,
  exchangeLines,
  outTotal,
  pieceBack,
  piecePrice,
  piecesOf,
  refundRoom,
} from './exchange'

describe('exchangeFigures', () => {
  // An unnamed customer has no account to hold credit, so `keepCredit` changes nothing for him: 80
  // against 50 still hands back 30.
  const unnamed = { named: false, keepCredit: false }
  const named = { named: true, keepCredit: false }

  // biome-ignore format: a table is read by its columns
  it.each([
    { back: 50, out: 65, room: 50, who: unnamed, is: [50, 50, 15, 0, 0], says: 'يدفع الزبون الفرق 15' },
    { back: 80, out: 50, room: 80, who: unnamed, is: [80, 50, 0, 30, 0], says: 'يُرد للزبون 30' },
    { back: 80, out: 50, room: 80, who: { named: true, keepCredit: true }, is: [50, 50, 0, 0, 30], says: 'يبقى للزبون رصيد 30' },
    { back: 80, out: 50, room: 80, who: { named: false, keepCredit: true }, is: [80, 50, 0, 30, 0], says: 'يُرد للزبون 30' },
    { back: 80, out: 50, room: 20, who: named, is: [20, 20, 30, 0, 30], says: 'يبقى للزبون رصيد 30' },
    { back: 60, out: 60, room: 0, who: named, is: [0, 0, 60, 0, 0], says: 'لا فرق في السعر' },
    { back: -5, out: 10, room: -1, who: unnamed, is: [0, 0, 10, 0, 0], says: 'يدفع الزبون الفرق 10' },
  ])('of $back against $out, with $room to pay back: $says', ({ back, out, room, who, is, says }) => {
    const figures = exchangeFigures({ back, out, room, ...who })
    const { refund, leg, due, handBack, credit } = figures
    // The order matches `is` in the table. With 80 against 50 and room for 20, the refund of 20
    // goes wholly to the new goods, 30 is due, and 80 - 50 = 30 stays as credit.
    expect([refund, leg, due, handBack, credit]).toEqual(is)
    expect(differenceLine(figures, String)).toBe(says)
  })
})

// In the first row the refund stops at 7,270, so 7,270 - 1,335 = 5,935 is handed over and 8,125 -
// 7,270 = 855 goes to the account. Where nothing is handed over and he has a debt, the account
// line stands alone: a credit of 30 against 100 leaves 70 owed.
it.each([
  { back: 8_125, out: 1_335, room: 7_270, owed: 855, says: ['يُرد للزبون 5935', 'يُخصم 855 مما عليه'] },
  { back: 8_125, out: 1_335, room: 7_270, owed: 0, says: ['يُرد للزبون 5935', 'يُقيَّد 855 لحسابه'] },
  { back: 80, out: 50, room: 20, owed: 100, says: ['يُخصم 30 مما عليه، ويبقى عليه 70'] },
  { back: 80, out: 50, room: 20, owed: 0, says: ['يبقى للزبون رصيد 30'] },
  { back: 80, out: 50, room: 20, owed: 10, says: ['يُخصم 10 مما عليه، ويبقى له رصيد 20'] },
  { back: 80, out: 50, room: 80, owed: 100, says: ['يُرد للزبون 30'] },
])('of $back against $out tells one who owes $owed: $says', ({ back, out, room, owed, says }) => {
  const figures = exchangeFigures({ back, out, room, named: true, keepCredit: false })
  expect(exchangeLines(figures, { isPaidNow: false, isNamed: true, owed }, String)).toEqual(says)
})

describe('backTotal', () => {
  // One of three pieces carries 1,000 of the 10 percent discount, so it returns 9,000 plus 450
  // tax. New goods get no discount, hence 10,500.
  const sale = anInvoice({
    id: 'sale',
    items: [anInvoiceLine({ qty: 3, unitPrice: 10_000 })],
    discount: { mode: 'percent', value: 10 },
    taxRate: 5,
  })
  const piece = { invoiceId: 'sale', lineIndex: 0, qty: 1 }

  it('gives back the price less its discount, with its tax', () => {
    expect(backTotal(sale, [piece], 3)).toBe(9_450)
    expect(outTotal([{ qty: 1, unitPrice: 10_000 }], 3, 5)).toBe(10_500)
  })

  // Each case replaces one field of a valid piece: no quantity, another sale, or a line that the
  // sale lacks.
  it.each([{ qty: 0 }, { invoiceId: 'another' }, { lineIndex: 7 }])('gives nothing back for %o', (fields) => {
    expect(backTotal(sale, [{ ...piece, ...fields }], 3)).toBe(0)
  })

  it('gives back all of a sale in the end, whatever was returned before', () => {
    // The sale comes to (30,000 - 100) plus 5 percent, 31,395. A discount of 100 does not divide
    // evenly by three, so the parts must make up for each other's rounding.
    const odd = anInvoice({
      id: 'sale',
      items: sale.items,
      discount: { mode: 'amount', value: 100 },
      taxRate: 5,
    })
    const invoices = [odd]
    const parts = [1, 1, 1].map((qty, at) => {
      // The worth is taken before this return joins the list, or the piece would already count as
      // brought back.
      const back = backTotal(odd, [piece], 3, [...invoices])
      const items = [anInvoiceLine({ qty, unitPrice: 10_000, sourceId: 'sale', sourceLine: 0 })]
      invoices.push(anInvoice({ id: `return-${at}`, type: 'return', items, taxRate: 5, total: back }))
      return back
    })
    expect(parts.reduce((sum, part) => sum + part, 0)).toBe(31_395)
  })
})

// A carton of 24 at 24,000 makes 1,000 a piece, which is what half a carton is priced by. Of half
// a unit at 8,000, the price is still that of a whole one, but only 4,000 can come back.
it.each([
  { sold: packLine({ unit: 'حبة', per: 1 / 24 }, 30, 1_250), price: 1_250 },
  { sold: packLine({ unit: 'كرتونة', per: 24 }, 2, 24_000), price: 24_000 },
  { sold: packLine({ unit: 'كرتونة', per: 24 }, 0.5, 24_000), price: 1_000 },
  { sold: { qty: 0.5, unitPrice: 8_000 }, price: 8_000, worth: 4_000 },
])('takes back one piece of $sold.qty, sold for $price', ({ sold, price, worth = price }) => {
  const sale = anInvoice({ id: 'sale', items: [anInvoiceLine(sold)] })
  // For a pack of several, `piecesOf` lists the whole pack before the single piece, so the first
  // entry is the pack.
  const [piece] = linesLeftOn(sale, [sale]).flatMap(piecesOf)
  if (!piece) throw new Error('Nothing is left to return.')
  expect(piecePrice(sale, piece)).toBe(price)
  expect(backTotal(sale, pieceBack(sale, piece, [sale]), 3, [sale])).toBe(worth)
})

it('pays back only cash that came in and has not gone back', () => {
  const invoices = [
    anInvoice({ id: 'sale' }),
    anInvoice({ id: 'return', type: 'return', items: [anInvoiceLine({ sourceId: 'sale', sourceLine: 0 })] }),
  ]
  // Only the first payment counts as cash in, and the 15 paid on the return is taken off it: 50 -
  // 15 = 35. The 20 came from his balance, and the 99 belongs to another sale.
  const payments = [
    aPayment({ id: '1', invoiceId: 'sale', amount: 50 }),
    aPayment({ id: '2', invoiceId: 'sale', amount: 20, fromBalance: true }),
    aPayment({ id: '3', invoiceId: 'return', amount: 15 }),
    aPayment({ id: '4', invoiceId: 'another', amount: 99 }),
  ]
  expect(refundRoom({ id: 'sale' }, invoices, payments)).toBe(35)
})

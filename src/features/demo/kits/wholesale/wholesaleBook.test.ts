/*
 * Each case writes one sale into a fresh wholesale book and reads back the invoice, the payments
 * and the stock moves that came of it. The helper builds the demo trade anew for each sale, so
 * receipt numbers start from 1 in every case. The cases cover carton prices, price lists, payment
 * terms, orders and cash.
 */
import { isoDay } from '@/core/values/days'
import { d } from '@/features/demo/toolbox/amounts'
import { dayFrom } from '@/features/demo/toolbox/dayFrom'
import { goodsOn, priceListsOn, REP, shopsOn, suppliersOn } from './trade'
import { type SaleSpec, wholesaleBook } from './wholesaleBook'

const today = isoDay()
const day = dayFrom(today)

function sell(sale: Pick<SaleSpec, 'customerId' | 'lines'> & Partial<SaleSpec>) {
  const [products, customers, suppliers] = [goodsOn(day), shopsOn(day), suppliersOn(day)]
  const book = wholesaleBook({ products, customers, suppliers, priceLists: priceListsOn(day) })
  // The given sale is spread last, so a case can replace the id, number, date or author set here.
  return { invoice: book.sale({ id: 'i', number: 7, date: today, by: REP, ...sale }), ...book }
}

it('sells cartons as their pieces, each at its share of the carton', () => {
  const { invoice, stockMoves } = sell({
    customerId: 'c-baraka',
    lines: [
      ['p-paste', 2],
      ['p-sugar', 1],
    ],
  })
  // Two cartons of 24 make 48 pieces. A piece costs 46,000 / 24 thousandths, which is not a whole
  // number, yet the total must still be exactly 257 dinars.
  expect(invoice.items).toMatchObject([
    { qty: 48, unitPrice: 46_000 / 24, packUnit: 'كرتونة', packQty: 2 },
    { qty: 1, unitPrice: d(165) },
  ])
  expect(invoice.total).toBe(d(2 * 46 + 165))
  expect(stockMoves.map(({ productId, qty }) => [productId, qty])).toEqual([
    ['p-paste', -48],
    ['p-sugar', -1],
  ])
})

it.each([
  ['c-huda', 43],
  ['c-siddiq', 44.5],
  ['c-nakheel', 42],
])('asks of %s the price of his list', (customerId, price) => {
  expect(sell({ customerId, lines: [['p-paste', 1]] }).invoice.total).toBe(d(price))
})

it.each([
  ['c-rahma', 30],
  ['c-nakheel', 15],
])('waits for the money of %s %d days', (customerId, terms) => {
  const { invoice, payments } = sell({ customerId, lines: [['p-oil', 1]] })
  expect([invoice.dueDate, payments]).toEqual([day(terms), []])
})

it('takes an order without moving goods or money', () => {
  const { invoice, stockMoves, payments } = sell({ customerId: 'c-huda', lines: [['p-oil', 1]], order: true })
  expect(invoice).toMatchObject({ type: 'quote', number: 'Q-7', salesOrder: true })
  expect(invoice).not.toHaveProperty('dueDate')
  expect([stockMoves, payments]).toEqual([[], []])
})

it('is paid in full for a cash sale', () => {
  const { invoice, payments } = sell({ customerId: 'c-baraka', lines: [['p-oil', 1]], cash: true })
  // The payment takes its id from the invoice.
  expect(payments).toMatchObject([{ id: 'pay-i', amount: invoice.total, receiptNumber: 1, groupId: 'rg-1' }])
})

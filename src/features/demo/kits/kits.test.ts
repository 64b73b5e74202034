/** The steps with which single kits write their own records. */

import { addDays, isoDay } from '@/core/values/days'
import { demoLedger } from '@/features/demo/demoLedger'
import { d } from '@/features/demo/toolbox/amounts'
import { shopKit } from '@/features/demo/toolbox/shopKit'
import { addStyle, type StyleSpec } from './clothing'
import { gymBook, gymDemo } from './gym'
import { txnWriter } from './personal'

/**
 * One kit serves the gym and the style tests. The member is pushed in by hand because sales and
 * visits look the customer up by id.
 */
const kit = shopKit({ firstNumber: 1 })
kit.customers.push({ id: 'member', name: 'أيمن' })

describe('a gym', () => {
  // The book is shared by the tests of this group. The first one compares the whole invoices
  // array, so a sale written before it would make it fail.
  const book = gymBook(kit)
  const items = [{ name: 'اشتراك شهري', qty: 1, unitPrice: d(120) }]

  it('is paid at once, or is owed from the day of the sale', () => {
    book.sell({ id: 'paid', date: -1, items, customer: kit.customer('member'), paid: true })
    // No due date is given, so the day of the sale is expected. The single payment expected below
    // also proves that an owed sale writes none.
    book.sell({ id: 'owed', date: -2, items, customer: kit.customer('member'), paid: false })
    expect(book.invoices).toMatchObject([
      { paymentType: 'cash' },
      { paymentType: 'credit', dueDate: kit.day(-2) },
    ])
    expect(book.payments).toMatchObject([{ id: 'gp-paid', amount: d(120), method: 'cash' }])
  })

  it('lets a member in until his last day, or until he pauses', () => {
    // Fields that the check for coverage doesn't read, filled only to satisfy the type.
    const term = { customerId: 'member', customerName: '', planId: '', planName: '', price: 0 } as const
    book.memberSubs.push(
      { ...term, id: 'ended', kind: 'period', months: 1, startOn: kit.day(-60), endOn: kit.day(-30) },
      {
        ...term,
        id: 'paused',
        kind: 'period',
        months: 1,
        startOn: kit.day(-9),
        endOn: kit.day(20),
        frozenFrom: kit.day(-3),
      },
    )
    // Each pair stands on both sides of a border: the last day and the day after, then the day
    // before the pause and its first day.
    const counted = [-30, -29, -4, -3].map((day) => book.visit('member', day, 9).subId)
    expect(counted).toEqual(['ended', undefined, 'paused', undefined])
  })

  it('numbers all its sales in the order of time', () => {
    const { invoices = [], settings } = gymDemo(demoLedger())
    // Numbers are text, and as text '10' would sort before '9', so they are compared as numbers.
    // The copy keeps the seed's own order untouched.
    const inOrder = [...invoices].sort((a, b) => Number(a.number) - Number(b.number))
    const times = inOrder.map(({ createdAt }) => createdAt)
    expect([times, inOrder.at(-1)?.number]).toEqual([[...times].sort(), String(settings.nextNumber - 1)])
  })
})

describe('a style', () => {
  const spec: StyleSpec = {
    id: 'shirt',
    name: 'قميص',
    categoryId: 'men',
    sizes: ['S', 'M'],
    colours: ['أسود', 'أبيض'],
    price: 85,
    cost: 50,
    lowAt: 1,
    supplierId: 'supplier',
  }
  // The counter runs on across calls, which is why the belt gets the fifth barcode after four
  // shirts.
  let barcodes = 0
  const productsOf = (fields: Partial<StyleSpec>) =>
    addStyle(kit, { ...spec, ...fields }, () => ++barcodes).variants.map(({ productId }) => {
      const { name, barcode } = kit.product(productId)
      return [productId, name, barcode]
    })

  it('has a product for each colour in each size', () => {
    expect(productsOf({})).toEqual([
      ['shirt-1', 'قميص أسود، مقاس S', '210000000001'],
      ['shirt-2', 'قميص أسود، مقاس M', '210000000002'],
      ['shirt-3', 'قميص أبيض، مقاس S', '210000000003'],
      ['shirt-4', 'قميص أبيض، مقاس M', '210000000004'],
    ])
    // Without sizes and colours one product remains, under the bare name.
    expect(productsOf({ id: 'belt', sizes: [], colours: [] })).toEqual([['belt-1', 'قميص', '210000000005']])
  })
})

it('writes no personal record that lies ahead', () => {
  const today = isoDay()
  const { add, pfTxns } = txnWriter([], today)
  // Tomorrow's record is skipped without using up a number, so the third call becomes pt-2, an
  // hour after pt-1.
  for (const days of [0, 1, 0]) add({ kind: 'expense', on: addDays(today, days), amount: d(5) })
  expect(pfTxns).toMatchObject([
    { id: 'pt-1', currency: 'LYD', createdAt: `${today}T09:00:00.000Z` },
    { id: 'pt-2', createdAt: `${today}T10:00:00.000Z` },
  ])
})

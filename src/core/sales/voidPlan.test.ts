/*
 * Checks what voiding a sale plans to take back and pay out, and how each sold line is classed.
 * The voidPlan cases share one sale worth 100,000 and vary its payments and an earlier return,
 * whose own payments count as money given back. The goodsOn cases read one list of lines by
 * position.
 */
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import type { Payment } from './payment'
import { goodsOn, voidPlan } from './voidPlan'

const sale = anInvoice({ items: [anInvoiceLine({ qty: 10, unitPrice: 10_000 })] })

/**
 * Later fields win, so a case can move a payment to another invoice. Left alone, it is cash on the
 * sale.
 */
const paying = (...payments: Partial<Payment>[]) =>
  payments.map((fields, at) => aPayment({ id: `p${at}`, ...fields }))

describe('voidPlan', () => {
  // The order of the refunds counts: card comes before the 40,000 in cash, though cash came in
  // first. Credit of 70,000 is no money received, so only 30,000 goes back.
  it.each([
    { paid: 'not at all', payments: [], refunds: [] },
    {
      paid: 'in cash twice and by card',
      payments: paying({ amount: 30_000 }, { amount: 60_000, method: 'card' }, { amount: 10_000 }),
      refunds: [
        { method: 'card', amount: 60_000 },
        { method: 'cash', amount: 40_000 },
      ],
    },
    {
      paid: 'into two banks',
      payments: paying(
        { amount: 20_000, method: 'bank', bankAccountId: 'b' },
        { amount: 5_000, method: 'bank', bankAccountId: 'a' },
      ),
      refunds: [
        { method: 'bank', bankAccountId: 'b', amount: 20_000 },
        { method: 'bank', bankAccountId: 'a', amount: 5_000 },
      ],
    },
    {
      paid: 'partly from his credit',
      payments: paying({ amount: 70_000, fromBalance: true }, { amount: 30_000 }),
      refunds: [{ method: 'cash', amount: 30_000 }],
    },
  ])('refunds a sale that was paid $paid', ({ payments, refunds }) => {
    expect(voidPlan(sale, { invoices: [sale], payments }, 3).refunds).toEqual(refunds)
  })

  // Four of ten units are back, so 60,000 of goods is still out. Paid 50,000 less 40,000 returned
  // leaves 10,000; paid 120,000 leaves 80,000, which the goods cut to 60,000.
  it.each([
    { cap: 'the money still held', paid: 50_000, refund: 10_000 },
    { cap: 'the goods still out', paid: 120_000, refund: 60_000 },
  ])('after an earlier return gives back no more than $cap', ({ paid, refund }) => {
    const items = [anInvoiceLine({ qty: 4, sourceId: sale.id, sourceLine: 0 })]
    const earlier = anInvoice({ id: 'return', type: 'return', items })
    const payments = paying({ amount: paid }, { invoiceId: 'return', amount: 40_000 })

    expect(voidPlan(sale, { invoices: [sale, earlier], payments }, 3)).toEqual({
      allocations: [{ invoiceId: sale.id, lineIndex: 0, qty: 6, goods: 'none' }],
      refunds: [{ method: 'cash', amount: refund }],
    })
  })
  // Half the goods are left, worth 50,000. The way that already gave back its 50,000 has nothing
  // left and is skipped, so the other one carries the whole refund.
  it.each([
    { by: 'card', left: [{ method: 'cash', amount: 50_000 }] },
    { by: 'cash', left: [{ method: 'card', amount: 50_000 }] },
  ])('gives back by no way more than came in by it, after a return paid back by $by', ({ by, left }) => {
    const items = [anInvoiceLine({ qty: 5, sourceId: sale.id, sourceLine: 0 })]
    const earlier = anInvoice({ id: 'return', type: 'return', items })
    const payments = paying(
      { amount: 50_000, method: 'card' },
      { amount: 50_000 },
      { invoiceId: 'return', amount: 50_000, method: by },
    )
    expect(voidPlan(sale, { invoices: [sale, earlier], payments }, 3).refunds).toEqual(left)
  })
})

describe('goodsOn', () => {
  const recipe = { uses: [{ productId: 'cheese', qty: 1, cost: 2_000 }], absorbed: 0 }
  const cheese = anInvoiceLine({ productId: 'cheese', addOn: true })
  // Order matters: an add-on takes the class of the nearest line before it that is no add-on. The
  // same cheese is thus made behind the pizza and shelf behind the ice cream.
  const items = [
    anInvoiceLine({ productId: 'pizza', recipe }),
    cheese,
    anInvoiceLine({ productId: 'tea' }),
    anInvoiceLine({ productId: 'ice cream' }),
    cheese,
    anInvoiceLine({ name: 'رسوم التوصيل' }),
  ]
  // Pizza is left out on purpose of the lookup: a product not found counts as tracked, and its
  // recipe alone makes it a dish.
  const catalog = [
    aProduct({ id: 'cheese' }),
    aProduct({ id: 'tea', trackStock: false }),
    aProduct({ id: 'ice cream' }),
  ]

  it.each([
    { sold: 'over the counter', orderId: undefined, tea: 'shelf' },
    { sold: 'through the kitchen', orderId: 'order', tea: 'made' },
  ])('tells a dish with its cheese from goods off the shelf, sold $sold', ({ orderId, tea }) => {
    const goods = items.map((_, lineIndex) => goodsOn(anInvoice({ items, orderId }), lineIndex, catalog))
    expect(goods).toEqual(['made', 'made', tea, 'shelf', 'shelf', 'none'])
  })
})

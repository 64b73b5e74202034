/** For tests: what a day in a shop is made of, as plain data that can be drawn at random, printed and sent to a phone. */
import fc from 'fast-check'

import { aCustomer, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import type { IsoDay } from '@/core/values/days'

export const OPENING_STOCK = 20

/** The rice has been bought before, so it has its anchor; the oil has never been. */
export const OPENING_BOOKS = {
  catalog: [
    aProduct({ id: 'rice', stock: OPENING_STOCK, costAnchor: { qty: OPENING_STOCK, cost: 2_000 } }),
    aProduct({ id: 'oil', name: 'زيت', stock: OPENING_STOCK, costPrice: 7_130 }),
  ],
  customers: [aCustomer({ id: 'salem' }), aCustomer({ id: 'huda', name: 'هدى' })],
  suppliers: [aSupplier({ id: 'supplier' })],
}

const productId = fc.constantFrom('rice', 'oil')
const customerId = fc.constantFrom('salem', 'huda')
const method = fc.constantFrom('cash', 'bank', 'card')
const date = fc.constantFrom<IsoDay>('2024-05-07', '2024-05-01', '2024-06-20')
const qty = fc.integer({ min: 1, max: 40 }).map((quarters) => quarters / 4)
const amount = fc.integer({ min: 1, max: 6_000 }).map((hundredths) => hundredths * 10)
const amountOrNone = fc.oneof(fc.constant(0), amount)

/** Which of the records that are there by then; it counts round. */
const pick = fc.nat(5)

/** As ordinary objects, which print without noise. */
export const fields = <Fields>(model: { [Name in keyof Fields]: fc.Arbitrary<Fields[Name]> }) =>
  fc.record<Fields>(model, { noNullPrototype: true })

const lines = fc.array(fields({ productId, qty, price: amount }), { minLength: 1, maxLength: 3 })

const step = <const Name extends string, Fields>(
  does: Name,
  model: { [Field in keyof Fields]: fc.Arbitrary<Fields[Field]> },
) => fields(model).map((details) => ({ does, ...details }))

const aSale = step('sell', {
  customerId: fc.option(customerId, { nil: undefined }),
  lines,
  date,
  percentOff: fc.constantFrom(0, 7),
  taxRate: fc.constantFrom(0, 14),
  paid: amountOrNone,
  method,
})

export const aStep = fc.oneof(
  { arbitrary: aSale, weight: 3 },
  step('editSale', { pick, lines, lowersPayments: fc.boolean() }),
  step('takeBack', { pick, qty, refund: amountOrNone, restock: fc.boolean(), date }),
  step('pay', { pick, amount, method, date }),
  step('collect', { customerId, amount, method, date }),
  step('deleteDocument', { pick }),
  step('deletePayment', { pick }),
  { arbitrary: step('restore', { pick }), weight: 2 },
  step('buy', { lines, date, isPaid: fc.boolean() }),
  step('editPurchase', { pick, lines }),
  step('deletePurchase', { pick }),
  step('count', { productId, counted: qty, date }),
)

export type Step = typeof aStep extends fc.Arbitrary<infer Drawn> ? Drawn : never

export type StepOf<Name extends Step['does']> = Extract<Step, { does: Name }>

/** Left to itself, fast-check seldom draws a list of more than ten. */
export function aHistoryOf<Event>(event: fc.Arbitrary<Event>, maxLength: number): fc.Arbitrary<Event[]> {
  return fc.array(event, { maxLength, size: 'max' })
}

/** Rice on credit to Salem, unless told otherwise. */
export function aSaleOf(rice: number, details: Partial<StepOf<'sell'>> = {}): StepOf<'sell'> {
  return {
    does: 'sell',
    customerId: 'salem',
    lines: [{ productId: 'rice', qty: rice, price: 3_000 }],
    date: '2024-05-07',
    percentOff: 0,
    taxRate: 0,
    paid: 0,
    method: 'cash',
    ...details,
  }
}

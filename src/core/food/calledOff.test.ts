/*
 * Checks which order lines change when goods of a sale come back before the kitchen has made them.
 * One order and one sale are shared by the tests, and a return is given as positions on the sale.
 * The order has three lines and the sale four, because an add-on takes a line of its own there, so
 * positions must be translated before a line is found.
 */
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { calledOffLines } from './calledOff'
import { anOrder } from './testing/fixtures'

const mark = { reason: 'استبدال', at: '2026-03-10T10:05:00.000Z', made: false }
const at = (second: number) => `2026-03-10T10:00:0${second}.000Z`
const dish = { unitPrice: 0, station: 'grill', round: 1 }

/**
 * By `addedAt` the lines run z, a, gone, which is the order that the sale's dishes follow.
 */
const order = anOrder({
  lines: {
    // Their keys are not in the order of the sale.
    z: { ...dish, productId: 'burger', name: 'برجر', qty: 1, addedAt: at(1) },
    a: {
      ...dish,
      productId: 'meal',
      name: 'وجبة',
      qty: 3,
      addedAt: at(2),
      parts: [{ productId: 'cola', name: 'كولا', qty: 3, station: 'bar' }],
    },
    gone: { ...dish, productId: 'meal', name: 'وجبة', qty: 1, addedAt: at(3), void: mark },
  },
  bills: { sale: { at: at(1), lineKeys: ['z', 'a', 'gone'] } },
})

const sale = {
  id: 'sale',
  items: [
    anInvoiceLine({ productId: 'burger' }),
    anInvoiceLine({ productId: 'cheese', addOn: true }),
    anInvoiceLine({ productId: 'meal', qty: 3 }),
    anInvoiceLine({ productId: 'meal' }),
  ],
}

/**
 * Each pair is a line of the sale and the quantity that comes back. The `by` value "back" ends up
 * in the key of a split line, as in "a-back".
 */
const callOff = (...back: [lineIndex: number, qty: number][]) =>
  calledOffLines(order, {
    sale,
    by: 'back',
    mark,
    back: back.map(([lineIndex, qty]) => ({ lineIndex, qty })),
  })

it('calls off a dish with what was added to it', () => {
  // The returned cheese makes no change of its own, as it lies within the line z that is voided
  // whole.
  expect(callOff([0, 1], [1, 1])).toEqual({ z: { void: mark } })
})

it('calls off a dish whose product was merged into another since it was ordered', () => {
  const [burger = anInvoiceLine(), ...others] = sale.items
  const items = [{ ...burger, productId: 'beef burger', mergedFrom: 'burger' }, ...others]
  const back = [{ lineIndex: 0, qty: 1 }]
  expect(calledOffLines(order, { sale: { ...sale, items }, by: 'back', mark, back })).toEqual({
    z: { void: mark },
  })
})

it('leaves the others of the same line to be made', () => {
  const meal = order.lines.a
  const cola = meal?.parts?.[0]
  // One of three meals comes back, so the parts are shared out too: 3 × 2/3 leaves 2 colas to
  // make, and 3 × 1/3 puts 1 on the voided line.
  expect(callOff([2, 1])).toEqual({
    a: { qty: 2, parts: [{ ...cola, qty: 2 }] },
    'a-back': { ...meal, qty: 1, parts: [{ ...cola, qty: 1 }], void: mark },
  })
})

it('touches nothing that was called off before, or that another sale has billed', () => {
  expect(callOff([3, 1])).toEqual({})
  const another = { sale: { ...sale, id: 'another' }, by: 'back', mark, back: [{ lineIndex: 0, qty: 1 }] }
  // The order holds no bill under "another", so none of its lines can be matched.
  expect(calledOffLines(order, another)).toEqual({})
})

/*
 * Checks how a resize is worked out from a product's packs before and after it, which earlier
 * names it carries along, and how the low-stock threshold follows.
 */
import { lowNow, packsNowOf } from './packsNow'
import { aProduct, aStockMove } from './testing/fixtures'

const box = { unit: 'علبة', per: 20 }
const bag = { unit: 'كيس', per: 20 }
const carton = { unit: 'كرتونة', per: 240 }
const bought = (pack: typeof box) => aStockMove({ id: pack.unit, productId: 'product', pack })

// In the last case the earlier name is found through the former correction's `packsNow`, which
// says 20 like the pack before; the purchase at 16 matches no size.
it.each([
  {
    what: 'only the pack that was resized, beside another of its size',
    before: [box, bag],
    now: [{ ...box, per: 24 }, bag],
    moves: [bought(box), bought(bag)],
    names: ['علبة'],
  },
  {
    what: 'no pack that took the place of another in the same save',
    before: [box, carton],
    now: [
      { ...box, per: 24 },
      { unit: 'شدة', per: 6 },
    ],
    moves: [bought(box), bought(carton)],
    names: ['علبة'],
  },
  {
    what: 'its first name also after another correction',
    before: [{ unit: 'صندوق', per: 20 }],
    now: [{ unit: 'صندوق', per: 36 }],
    moves: [bought({ ...box, per: 16 }), aStockMove({ productId: 'product', packsNow: [box] })],
    names: ['صندوق', 'علبة'],
  },
])('remembers $what', ({ before, now, moves, names }) => {
  const packs = packsNowOf({ packs: before }, { packs: now }, moves)
  // Every expected entry takes `per` from `now[0]`, so the resized pack has to stand first in
  // `now`.
  expect(packs).toEqual(names.map((unit) => ({ unit, per: now[0]?.per, was: 20 })))
})

it('takes a pack for resized that got another size with its name, and not where it only got the name', () => {
  // No name is shared here, so the one pack gone is paired with the one that came: 20 to 20 is a
  // mere renaming, 20 to 24 a resize.
  const sizes = [20, 24].map((per) => packsNowOf({ packs: [box] }, { packs: [{ unit: 'صندوق', per }] }, []))
  expect(sizes).toEqual([[], ['صندوق', 'علبة'].map((unit) => ({ unit, per: 24, was: 20 }))])
})

// 40 is 2 boxes of 20, hence 2 × 24 = 48, while 30 is 1.5 boxes and stays.
it.each([
  { what: 'so many boxes, which had been the unit', was: 'علبة', low: 40, now: 48 },
  { what: 'pieces that are no whole boxes', was: 'علبة', low: 30, now: 30 },
  { what: 'pieces, where boxes never were the unit', was: 'كرتونة', low: 40, now: 40 },
])('warns at $what, once a box holds 24 and not 20', ({ was, low, now }) => {
  const recount = { at: '', seen: {}, units: 20, was }
  const packsNow = [{ unit: 'علبة', per: 24, was: 20 }]
  expect(lowNow(aProduct({ lowStockAt: low }), packsNow, [aStockMove({ recount })])).toBe(now)
})

/*
 * Pins down how a bare price is matched to a piece or to a pack by its ratio to known prices. Two
 * tables drive priceInPack, first with freshly typed prices and then with stored ones, which it
 * holds to a stricter margin. The last table drives unitPriced, which names the unit that a price
 * fits, or gives undefined where none comes near enough. The rows share no changing state, so
 * their order does not matter.
 */
import { priceInPack, unitPriced } from './pieceOrPack'

/**
 * At the default cost of 1,000 a piece, this box costs 6,000 and the carton 24,000.
 */
const box = { unit: 'علبة', per: 6 }
const carton = { unit: 'كرتونة', per: 24 }

// Ties go to the converted price: 1,000 is half of the known 2,000 and the turned 4,000 is twice
// it, so the typed figure is not kept. It must be nearer by a margin of at most √2.
it.each([
  { typed: 'of a piece', price: 1_500, to: 12, is: 18_000 },
  { typed: 'of a dozen', price: 18_000, from: 12, is: 1_500 },
  { typed: 'as nothing', price: 0, to: 12, known: 18_000, is: 0 },
  { typed: 'of a piece that costs 2 elsewhere', price: 1_500, to: 12, known: 24_000, is: 18_000 },
  { typed: 'of a dozen before it was chosen', price: 270_000, to: 12, known: 264_000, is: 270_000 },
  { typed: 'of a piece before it was chosen', price: 1_500, from: 12, known: 1_600, is: 1_500 },
  { typed: 'of a dozen, for a carton', price: 18_000, from: 12, to: 24, known: 40_000, is: 36_000 },
  { typed: 'half-way between both', price: 1_000, to: 4, known: 2_000, is: 4_000 },
  { typed: 'of a box of three before it was chosen', price: 20_000, to: 3, known: 18_000, is: 20_000 },
  { typed: 'of one of three', price: 6_500, to: 3, known: 18_000, is: 19_500 },
  { typed: 'of a pair that costs more elsewhere', price: 100_000, from: 2, known: 75_000, is: 50_000 },
  { typed: 'of a sheet that costs more elsewhere', price: 95_000, to: 2.98, known: 134_100, is: 95_000 },
  { typed: 'on a bill without a rate', price: 1_500, to: 12, known: 18_000 / 0, is: 18_000 },
])('takes a price that was typed $typed for $is', ({ price, from, to, known, is }) => {
  // A missing size becomes undefined, which priceInPack counts as one single unit. Both packs may
  // share a name because only their sizes are read.
  const [old, chosen] = [from, to].map((per) => (per ? { unit: 'علبة', per } : undefined))
  expect(priceInPack(price, old, chosen, known)).toBe(is)
})

// The margin is wider for stored prices. For 58,000 into 1.44, the price is 1.12 times off and the
// turned 83,520 is 1.29 times off. With the factor 1.2 the former comes to 1.34, so it is
// converted; as a typed price it would have stayed.
it.each([
  { stored: 'of a carton of tiles', price: 64_800, to: 1.44, known: 64_800, is: 64_800 },
  { stored: 'of such a carton, rounded', price: 65_000, to: 1.44, known: 64_800, is: 65_000 },
  { stored: 'of a metre', price: 45_000, to: 1.44, known: 64_800, is: 64_800 },
  { stored: 'of a metre that was dearer', price: 58_000, to: 1.44, known: 64_800, is: 83_520 },
  { stored: 'of a metre, for a carton', price: 45_000, from: 1.44, known: 45_000, is: 45_000 },
  { stored: 'of a carton that was dearer', price: 72_000, from: 1.44, known: 45_000, is: 50_000 },
  { stored: 'of a sheet, somewhat cheaper', price: 120_000, to: 2.98, known: 134_100, is: 120_000 },
  { stored: 'of a metre, somewhat dearer', price: 50_000, to: 2.98, known: 134_100, is: 149_000 },
  { stored: 'of a metre that was called a plank', price: 7_000, from: 3.9, known: 5_130, is: 7_000 },
])('turns a stored price $stored into $is', ({ price, from, to, known, is }) => {
  const [old, chosen] = [from, to].map((per) => (per ? { unit: 'كرتونة', per } : undefined))
  expect(priceInPack(price, old, chosen, known, true)).toBe(is)
})

const sheet = { unit: 'لوح', per: 2.98 }
const drum = { unit: 'برميل', per: 208 }
/**
 * Its own price counts instead of 30 times the piece's, and matters once the cost is 0 and
 * likelyCost falls back to 0.7 of the selling price: 5,600 a strip.
 */
const strip = { unit: 'شريط', per: 30, price: 8_000 }
// The tolerance is the cube root of half the distance from the chosen pack's cost. At 1,100 for a
// carton that distance is 21.8, so the tolerance is 2.2, and a piece at 1.1 fits. For the pair it
// is exactly 1, which nothing can be below.
it.each([
  { what: 'a piece for a carton', price: 1_100, pack: carton, is: 'حبة' },
  { what: 'a carton for a piece', price: 22_000, pack: undefined, is: 'كرتونة' },
  { what: 'a box for a carton', price: 6_000, pack: carton, is: 'علبة' },
  { what: 'a carton that got much dearer', price: 60_000, pack: carton, is: undefined },
  { what: 'a carton for a tenth', price: 2_400, pack: carton, is: undefined },
  { what: 'a sheet of 2.98 m² for a metre', price: 2_900, packs: [sheet], is: 'لوح' },
  { what: 'a metre for such a sheet', price: 1_050, pack: sheet, packs: [sheet], is: 'حبة' },
  { what: 'a metre at twice its price', price: 2_100, packs: [sheet], is: undefined },
  { what: 'a piece of a pair for the pair', price: 1_000, pack: { unit: 'زوج', per: 2 }, is: undefined },
  {
    what: 'a drum that got dearer for a litre',
    price: 1_850_000,
    packs: [drum],
    costPrice: 14_904,
    is: 'برميل',
  },
  { what: 'a strip for a pill that has no cost', price: 5_500, packs: [strip], costPrice: 0, is: 'شريط' },
  {
    what: 'a pill without a cost for a strip',
    price: 180,
    pack: strip,
    packs: [strip],
    costPrice: 0,
    is: 'حبة',
  },
  { what: 'a pill that has no cost', price: 120, packs: [strip], costPrice: 0, is: undefined },
  {
    what: 'a carton for a pair that was never bought',
    price: 420_000,
    packs: [{ unit: 'كرتونة', per: 10, price: 650_000 }],
    costPrice: 0,
    salePrice: 60_000,
    is: 'كرتونة',
  },
  {
    what: 'a carton whose last one was taken for a piece',
    price: 24_000,
    pack: carton,
    costPrice: 24_000,
    salePrice: 1_500,
    is: undefined,
  },
  { what: 'new goods', price: 1_100, pack: carton, costPrice: 0, salePrice: 0, is: undefined },
  { what: 'nothing', price: 0, pack: carton, is: undefined },
])('takes the price of $what for that of: $is', (typed) => {
  // The selling price defaults from the cost, so the cost has to be destructured first. An
  // explicit 0 stays 0, as for new goods.
  const { price, pack, packs = [box, carton], costPrice = 1_000, salePrice = costPrice || 267, is } = typed
  // No unit is passed, so a match on the single piece comes back under the default name.
  expect(unitPriced(price, pack, { packs, costPrice, salePrice })?.unit).toBe(is)
})

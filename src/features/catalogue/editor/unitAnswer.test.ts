/*
 * Checks which unit goods are held to have been counted in, how many of one the other holds, and
 * what one then costs. The question goes through `unitAnswerOf`, which keeps a given answer or
 * works one out; the last table hands its ratio straight to `shownIn`. Products hold prices as
 * whole numbers while edits hold typed text, so the decimals passed in decide whether the two
 * agree.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { shownIn, unitAnswerOf } from './unitAnswer'

// An answer is kept only while both the product's unit and the typed one are among its two names.
// Otherwise its 12 is dropped with it.
it('asks anew once another phone has changed the unit of which the answer speaks', () => {
  const edits = { unit: 'حبة', unitAnswer: { small: 'حبة', large: 'كرتونة', count: '12' } }
  const cups = aProduct({ unit: 'كرتونة', stock: 9 })
  expect(unitAnswerOf(cups, edits, 3, true)).toMatchObject({ count: '12' })
  expect(unitAnswerOf({ ...cups, unit: 'علبة' }, edits, 3, true)).toMatchObject({ large: 'علبة', count: '' })
})

const packs = [{ unit: 'كرتونة', per: 12 }]
const bucket = { key: 'bucket', unit: 'سطل', per: '18', price: '', barcode: '' }

// Where `isOfEither` is true the count is only a proposal: 18 comes from the pack row being typed,
// 1000 from the usual size.
it.each([
  { from: 'كغ', to: 'سطل', isOfEither: true, count: '' },
  { from: 'كغ', to: 'سطل', typed: { packs: [bucket] }, isOfEither: true, count: '18' },
  { from: 'كرتونة', to: 'سطل', isOfEither: true, count: '' },
  { from: 'كغ', to: 'غرام', isOfEither: true, count: '1000' },
  { from: 'حبة', to: 'علبة', packs, isOfEither: true, count: '' },
  { from: 'حبة', to: 'كرتونة', packs, isOfEither: false, count: '12' },
  { from: 'كرتونة', to: 'حبة', isOfEither: false, count: '' },
  { from: 'شوال', to: 'كغ', isOfEither: false, count: '' },
  { from: 'علبة', to: 'شريط', isOfEither: false, count: '' },
])('asks what the goods were only where $from that become $to may have been either', (each) => {
  const { from, to, typed, isOfEither, count, ...known } = each
  const product = aProduct({ unit: from, ...known })
  expect(unitAnswerOf(product, { unit: to, ...typed }, 3, true)).toMatchObject({ isOfEither, count })
})

it('proposes that kilos were buckets which cost far more than they sell for, to whoever may know that', () => {
  const paint = aProduct({ unit: 'كغ', costPrice: 130_000, salePrice: 9_000 })
  const proposed = (seesCost: boolean) => unitAnswerOf(paint, { unit: 'سطل' }, 3, seesCost)?.countedBy
  expect([true, false].map(proposed)).toEqual(['سطل', undefined])
})

/**
 * With three decimals these read as 16000 and 12000, just what the carton below has.
 */
const costs = { salePrice: '16', costPrice: '12' }

// 47 cartons of 12 would be 564 cans: 45 is nearer to 47, so they were cans, and 560 is nearer to
// 564, so they were cartons. With no stock left, the quantity isn't looked at.
it.each([
  { typed: 'all that it was', edits: { ...costs, stock: '45' }, is: 'حبة' },
  { typed: 'all, but as many cans as it held', edits: { ...costs, stock: '560' }, is: 'كرتونة' },
  { typed: 'no quantity', edits: costs, is: undefined },
  { typed: 'no quantity, where none is left', stock: 0, edits: costs, is: 'حبة' },
  { typed: 'another cost', edits: { ...costs, costPrice: '1', stock: '45' }, is: undefined },
  { typed: 'another price', edits: { ...costs, salePrice: '1.5' }, isAsked: false },
  { typed: 'a price below its cost', salePrice: 1_500, edits: { salePrice: '1.5' }, isAsked: false },
])('asks whether a carton had been a can by what is typed for one: $typed', (each) => {
  const { edits, is, isAsked = true, stock = 47, salePrice = 16_000 } = each
  const cartons = aProduct({ unit: 'كرتونة', stock, costPrice: 12_000, salePrice })
  const unitAnswer = { small: 'حبة', large: 'كرتونة', count: '12', isOfEither: false }
  const answer = unitAnswerOf(cartons, { unit: 'حبة', unitAnswer, ...edits }, 3, true)
  // `toEqual` passes over undefined keys, so a missing `countedBy` matches too.
  expect(answer).toEqual({ ...unitAnswer, isOfEither: isAsked, countedBy: is })
})

// `units` is how much of the new unit one old piece makes. At 1/24 the stored carton's price fits;
// at 1/12 no pack does, so it is 12 × 4255 = 51060.
it.each([
  { what: 'the price of its carton', units: 1 / 24, salePrice: 96_000 },
  { what: 'as much as so many pieces', units: 1 / 12, salePrice: 51_060 },
  { what: 'the same under another name', units: 1, salePrice: 4_255 },
])('asks $what for one of the new unit', ({ units, salePrice }) => {
  const packs = [{ unit: 'كرتونة', per: 24, price: 96_000 }]
  expect(shownIn(aProduct({ salePrice: 4_255, packs }), { unit: 'كرتونة' }, units, 2).salePrice).toBe(
    salePrice,
  )
})

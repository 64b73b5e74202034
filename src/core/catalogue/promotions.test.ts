/*
 * Pins down which phase a promotion is in, which products it covers, what price it leaves, how its
 * scope is worded, what typed input is refused and how a list is ordered. The scope and price
 * cases share one style, and the scope cases also share a catalogue, so a change to either shifts
 * several expectations. The days lie around May 2024, when the fixture promotion runs.
 */
import { aPromotion, aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import {
  coveredProducts,
  priceToday,
  promotionProblem,
  promotionState,
  reducedPrice,
  scopeLabel,
  sortPromotions,
} from './promotions'

/**
 * The season ends in a different letter from the one the scopes ask for, so a match depends on
 * normalizeArabic.
 */
const styles = [
  aStyle({
    season: 'صيفى',
    categoryId: 'shirts',
    variants: [
      { productId: 'shirt', size: 'M' },
      { productId: 'odd shirt', size: 'L' },
    ],
  }),
]

/**
 * The odd shirt has its own category, which beats the "shirts" of its style. The bag has no price,
 * so even a scope of all leaves it out.
 */
const catalog = [
  aProduct({ id: 'shirt' }),
  aProduct({ id: 'odd shirt', categoryId: 'leftovers' }),
  aProduct({ id: 'belt', name: 'حزام' }),
  aProduct({ id: 'bag', salePrice: 0 }),
]

// Both end days still run, while the day of the stop does not, even when the stop is stored with a
// time.
it.each([
  { day: '2024-04-30', stoppedAt: undefined, phase: 'coming' },
  { day: '2024-05-01', stoppedAt: undefined, phase: 'running' },
  { day: '2024-05-31', stoppedAt: undefined, phase: 'running' },
  { day: '2024-06-01', stoppedAt: undefined, phase: 'ended' },
  { day: '2024-05-09', stoppedAt: '2024-05-10', phase: 'running' },
  { day: '2024-05-10', stoppedAt: '2024-05-10T09:00:00.000Z', phase: 'ended' },
])('a promotion for May, stopped at $stoppedAt, is $phase on $day', ({ day, stoppedAt, phase }) => {
  expect(promotionState(aPromotion({ stoppedAt }), day)).toBe(phase)
})

// No categories are handed to scopeLabel, so that scope finds no name to show, though it covers a
// shirt.
it.each([
  { scope: { all: true }, ids: ['shirt', 'odd shirt', 'belt'], label: 'كل الأصناف' },
  { scope: { season: 'صيفي' }, ids: ['shirt', 'odd shirt'], label: 'موسم صيفي' },
  { scope: { categoryIds: ['shirts'] }, ids: ['shirt'], label: 'لا شيء بعد' },
  {
    scope: { styleIds: ['style'], productIds: ['belt', 'deleted'] },
    ids: ['shirt', 'odd shirt', 'belt'],
    label: 'قميص كتان، حزام',
  },
])('covers and words the scope $scope', ({ scope, ids, label }) => {
  expect(coveredProducts(scope, catalog, styles).map(({ id }) => id)).toEqual(ids)
  expect(scopeLabel(scope, { styles, catalog })).toBe(label)
})

// Two cuts of 30 tie on the shirt and the one listed first wins: 3,000 × 70 / 100 = 2,100. The cut
// of 90 was stopped on 2 May and no longer counts.
it.each([
  { id: 'shirt', day: '2024-05-15', price: 2_100, by: 'shirts' },
  { id: 'belt', day: '2024-05-15', price: 2_400, by: 'everything' },
  { id: 'belt', day: '2024-06-01', price: 3_000, by: undefined },
])('prices a $id on $day by the first of the deepest cuts', ({ id, day, price, by }) => {
  const promotions = [
    aPromotion({ id: 'everything', pct: 20 }),
    aPromotion({ id: 'shirts', pct: 30, scope: { categoryIds: ['shirts'] } }),
    aPromotion({ id: 'summer', pct: 30, scope: { season: 'صيفي' } }),
    aPromotion({ id: 'stopped', pct: 90, stoppedAt: '2024-05-02' }),
  ]
  const priced = priceToday(aProduct({ id }), promotions, styles, day, 3)
  expect([priced.price, priced.listPrice, priced.promotion?.id]).toEqual([price, 3_000, by])
})

// 15% off 25,000 is 21,250, which one decimal turns into 21,300. Text that is no number takes
// nothing off.
it.each([
  { pct: 15, decimals: 1, price: 21_300 },
  { pct: 'abc', decimals: 3, price: 25_000 },
  { pct: 150, decimals: 3, price: 0 },
  { pct: 35.4, decimals: 3, of: 250, price: 162 },
])('takes $pct percent off', ({ pct, decimals, of = 25_000, price }) => {
  expect(reducedPrice(of, pct, decimals)).toBe(price)
})

it.each([
  { typed: { pct: 90, to: '2024-05-01' }, problem: null },
  { typed: { name: ' ' }, problem: 'اكتب اسم التخفيض، مثل «تخفيضات الصيف».' },
  { typed: { pct: '' }, problem: 'اكتب نسبة التخفيض.' },
  { typed: { pct: 90.01 }, problem: 'أقصى نسبة تخفيض 90%.' },
  { typed: { to: '2024-5-31' }, problem: 'اختر تاريخ البداية والنهاية.' },
  { typed: { to: '2024-04-30' }, problem: 'تاريخ النهاية قبل تاريخ البداية.' },
  { typed: { scope: { season: ' ', productIds: [] } }, problem: 'اختر ما يشمله التخفيض.' },
])('judges a promotion with $typed', ({ typed, problem }) => {
  expect(promotionProblem({ ...aPromotion(), ...typed })).toBe(problem)
})

it('lists what runs, then what comes next, then what ended last', () => {
  const inMonth = (month: string) =>
    aPromotion({ id: month, from: `2024-${month}-01`, to: `2024-${month}-28` })
  const sorted = sortPromotions(['03', '07', '04', '06', '05'].map(inMonth), '2024-05-15')
  expect(sorted.map(({ id }) => id)).toEqual(['05', '06', '07', '04', '03'])
})

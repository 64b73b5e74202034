import type { MergePreview } from '@/core/stock/merge/mergePlan'
import { aProduct } from '@/core/stock/testing/fixtures'
import { mergedText, mergeFigures, unitsNote } from './mergeFigures'

const keep = aProduct({ id: 'kept', stock: 0 })

const previewOf = (stock: number, trackStock = true): MergePreview => ({
  keep,
  drop: aProduct({ stock, trackStock }),
  stockAfter: stock,
  costAfter: 2_000,
  trackStock: true,
  unitAfter: 'حبة',
  counts: { moves: 2, invoices: 1, purchases: 1, recurring: 1, others: 5 },
})

it.each([
  { previews: [previewOf(1.1)], figures: { stock: 1.1, unitCost: 2_000, moves: 2, documents: 3 } },
  { previews: [previewOf(1.1), previewOf(2.2)], figures: { stock: 3.3, moves: 4, documents: 6 } },
  { previews: [previewOf(1.1), previewOf(7, false)], figures: { stock: 1.1, moves: 4, documents: 6 } },
])('sums up $previews.length merges as $figures', ({ previews, figures }) => {
  expect(mergeFigures(previews)).toEqual(figures)
})

it.each([
  { units: ['كرتونة', 'حبة'], isNoted: true },
  { units: ['متر', undefined], isNoted: false },
  { units: ['كرتونة', undefined], prices: [24_000, 2_000], isNoted: true },
  { units: ['قطعة', undefined], isNoted: false },
  { units: ['كرتونة', 'حبة'], trackStock: false, isNoted: false },
])(
  'notes that stock in $units is added as it is: $isNoted',
  ({ units, prices, trackStock = true, isNoted }) => {
    const [kept, dropped] = units.map((unit, at) => aProduct({ unit, salePrice: prices?.[at] ?? 2_000 }))
    const preview = { ...previewOf(48), trackStock, keep: kept ?? keep, drop: dropped ?? keep }
    expect(unitsNote(preview) !== '').toBe(isNoted)
  },
)

it('tells one merge from several', () => {
  expect([1, 2].map((count) => mergedText(count, 'سكر'))).toEqual([
    'دُمج صنف في «سكر»',
    'دُمج 2 أصناف في «سكر»',
  ])
})

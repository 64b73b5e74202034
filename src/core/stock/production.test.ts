/*
 * Pins down what a production plan reports: what it takes, its costs, what has no cost, and its
 * warnings in their exact wording. The plans are computed from fixtures, mostly against one small
 * catalog of tracked flour and untracked salt without a cost. Shortages and cost gaps come back as
 * warnings beside a full plan, whereas a zero quantity or a recipe cycle empties it.
 */
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { productionPlan } from './production'

const catalog = [
  aProduct({ id: 'flour', name: 'دقيق', unit: 'كيلو', costPrice: 2_000, stock: 20 }),
  aProduct({ id: 'salt', name: 'ملح', costPrice: 0, trackStock: false }),
]

it('plans a run in spite of all that it warns of', () => {
  // Ten loaves take 10 × 2.5 = 25 flour at 2,000, so 50,000 in total and 5,000 each; the extra 300
  // appears in neither figure.
  const recipe = aRecipe({ flour: 2.5, salt: 1 }, { extra: 300, consume: false })
  expect(productionPlan(aProduct({ name: 'خبز', trackStock: false, recipe }), 10, catalog)).toEqual({
    qty: 10,
    takes: [
      {
        productId: 'flour',
        name: 'دقيق',
        unit: 'كيلو',
        qty: 25,
        unitCost: 2_000,
        cost: 50_000,
        onHand: 20,
        short: true,
      },
    ],
    unitCost: 5_000,
    total: 50_000,
    missing: ['salt'],
    warnings: [
      'في المخزون 20 كيلو فقط من «دقيق»، والإنتاج يحتاج 25.',
      '«ملح» بدون تكلفة، فتكلفة الوحدة 5 أقل من الحقيقية.',
      'لم يكن مخزون «خبز» متتبَّعًا. مع الإنتاج يبدأ تتبّعه، ويُخصم البيع منه بدل المكونات.',
    ],
  })
})

it('tells how many the books hold of goods that were tracked before', () => {
  const kit = {
    trackStock: false,
    unit: 'طقم',
    costAnchor: { qty: 0, cost: 2_000 },
    recipe: aRecipe({ flour: 1 }),
  }
  // One flour is needed of 20 on hand, so no shortage adds a warning to the count.
  const warningsAt = (stock: number) => productionPlan(aProduct({ ...kit, stock }), 1, catalog).warnings
  expect(warningsAt(5)).toContainEqual(expect.stringMatching(/^في دفاترك منه 5 طقم من قبل/))
  expect(warningsAt(-5)).toHaveLength(1)
})

it('is not short of exactly what is on hand', () => {
  // In floating point this is slightly below 0.2, so a bare comparison would report a shortage.
  const flour = aProduct({ id: 'flour', stock: 0.3 - 0.1 })
  expect(productionPlan(aProduct({ recipe: aRecipe({ flour: 0.2 }) }), 1, [flour]).warnings).toEqual([])
})

it('tells in cans what a run lacks of a carton', () => {
  // 0.208 cartons are 4.992 cans, which must count as 5 although 5 / 24 is slightly more than
  // 0.208.
  const cola = aProduct({ name: 'كولا', unit: 'كرتونة', packs: [{ unit: 'حبة', per: 1 / 24 }], stock: 0.208 })
  const warnings = (cans: number) =>
    productionPlan(aProduct({ id: 'mix', recipe: aRecipe({ product: cans / 24 }) }), 1, [cola]).warnings
  expect(warnings(5)).toEqual([])
  expect(warnings(6)).toEqual(['في المخزون 5 حبة فقط من «كولا»، والإنتاج يحتاج 6 حبة.'])
})

it('takes what the recipe says for a whole batch, also where a unit takes a third', () => {
  // Rounding the third before multiplying could give 0.999 for 3 loaves instead of 1.
  const bread = aProduct({ recipe: aRecipe({ flour: 1 }, { yields: 3 }) })
  expect([3, 6].map((qty) => productionPlan(bread, qty, catalog).takes[0]?.qty)).toEqual([1, 2])
})

it.each([
  { run: 'of nothing', qty: 0, ingredient: 'flour', cycle: undefined },
  { run: 'of a product made of itself', qty: 5, ingredient: 'product', cycle: ['product', 'product'] },
])('has an empty plan for a run $run', ({ qty, ingredient, cycle }) => {
  // With `product` as ingredient the recipe names its own product, which is why that joins the
  // catalog below.
  const product = aProduct({ trackStock: false, recipe: aRecipe({ [ingredient]: 1 }) })
  expect(productionPlan(product, qty, [...catalog, product])).toEqual({
    qty,
    takes: [],
    unitCost: 0,
    total: 0,
    missing: [],
    cycle,
    warnings: [],
  })
})

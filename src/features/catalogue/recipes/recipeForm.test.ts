/*
 * Checks the way of a recipe from storage to typed texts and back, and the cost worked out in
 * between. Quantities are followed through unit conversion and packs, opened recipes must equal
 * themselves until something is typed, and the costing must report missing prices, loops and
 * refused yields. The catalogue and the row and form builders are shared, and each case overrides
 * only the fields it is about.
 */
import type { Recipe } from '@/core/catalogue/recipes'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import {
  costRecipeForm,
  qtyTextIn,
  qtyToStore,
  type RecipeForm,
  type RecipeRow,
  recipeFormOf,
  sameRecipe,
} from './recipeForm'

/**
 * Each product has a part: flour and oil have a cost, the third costs nothing, and the dough is
 * made of bread, which closes a loop when bread is made of dough.
 */
const CATALOG = [
  aProduct({ id: 'flour', name: 'دقيق', unit: 'كغ', costPrice: 2_000 }),
  aProduct({ id: 'oil', name: 'زيت', unit: 'لتر', costPrice: 6_000 }),
  aProduct({ id: 'free', name: 'ماء', unit: undefined, costPrice: 0 }),
  aProduct({ id: 'dough', name: 'عجين', trackStock: false, recipe: aRecipe({ bread: 1 }) }),
]

const aRow = (fields: Partial<RecipeRow> = {}): RecipeRow => ({
  key: 'row',
  productId: 'flour',
  name: 'دقيق',
  qty: '1',
  unit: 'كغ',
  ...fields,
})

const aForm = (rows: readonly RecipeRow[], fields: Partial<RecipeForm> = {}): RecipeForm => ({
  rows,
  yields: '1',
  extra: '',
  consume: true,
  ...fields,
})

// 250 grams become 0.25 of a kilo and 2.5 dozen become 30 pieces. Litres don't convert to kilos,
// so the typed 3 stays. A dozen is counted out as 24 even for a product without a unit, and zero
// gives no quantity at all.
it.each([
  { qty: '250', unit: 'غرام', own: 'كغ', stored: 0.25 },
  { qty: '٢٫٥', unit: 'دزينة', own: 'حبة', stored: 30 },
  { qty: '3', unit: 'لتر', own: 'كغ', stored: 3 },
  { qty: '3', unit: 'كغ', own: undefined, stored: 3 },
  { qty: '2', unit: 'دزينة', own: undefined, stored: 24 },
  { qty: '0', unit: 'كغ', own: 'كغ', stored: undefined },
])('stores $qty $unit as $stored $own', ({ qty, unit, own, stored }) => {
  expect(qtyToStore(aRow({ qty, unit }), [aProduct({ id: 'flour', unit: own })])).toBe(stored)
})

// One can is 1/24 of a carton, so the stored 0.041667 opens as 1 can and 1.5 cartons as 36. Two
// full cartons stay in cartons.
it.each([
  { what: 'a can of its carton', per: 1 / 24, stored: 0.041667, qty: '1', unit: 'علبة' },
  { what: 'a little of a roll', per: 1 / 160, stored: 0.0071875, qty: '1.15', unit: 'علبة' },
  { what: 'a carton and a half', per: 1 / 24, stored: 1.5, qty: '36', unit: 'علبة' },
  { what: 'two cartons', per: 1 / 24, stored: 2, qty: '2', unit: 'كرتونة' },
])('opens $what in the unit in which it is used, and keeps it', ({ per, stored, qty, unit }) => {
  const catalog = [aProduct({ id: 'milk', unit: 'كرتونة', packs: [{ unit: 'علبة', per }] })]
  const recipe = aRecipe({ milk: stored })
  const form = recipeFormOf(recipe, catalog)
  expect(form.rows).toMatchObject([{ qty, unit }])
  // The rounded 0.041667 isn't exactly 1/24, so a comparison with the raw stored figure could
  // report a change that nobody typed.
  expect(sameRecipe(form, recipe, catalog)).toBe(true)
})

describe('once another unit is chosen', () => {
  const packs = [{ unit: 'كرتونة', per: 24 }]
  const cans = [{ unit: 'علبة', per: 1 / 24 }]

  // 5 pieces are 5/12 of a dozen. The text needs that many decimals, because a shorter one might
  // not come back to 5 when the unit is changed again.
  it.each([
    { own: { unit: 'كغ' }, stored: 0.08, unit: 'غرام', qty: '80' },
    { own: { unit: 'كغ' }, stored: 0.333333, unit: 'غرام', qty: '333.333' },
    { own: { unit: 'حبة' }, stored: 5, unit: 'دزينة', qty: '0.416666666667' },
    { own: { unit: 'حبة', packs }, stored: 36, unit: 'كرتونة', qty: '1.5' },
    { own: { unit: 'كرتونة', packs: cans }, stored: 2, unit: 'علبة', qty: '48' },
  ])('tells the stored $stored $own.unit as $qty $unit, and the other way round', (example) => {
    const { own, stored, unit, qty } = example
    const catalog = [aProduct({ id: 'flour', ...own })]
    const recipe = aRecipe({ flour: stored })
    const form = recipeFormOf(recipe, catalog)
    const [opened = aRow()] = form.rows
    // The opened row is passed both as typed and as stored, so the amounts are equal and the text
    // is converted.
    const chosen = { ...opened, unit, qty: qtyTextIn(unit, opened, opened, catalog) }
    expect(chosen.qty).toBe(qty)
    expect(sameRecipe({ ...form, rows: [chosen] }, recipe, catalog)).toBe(true)
    expect(qtyTextIn(opened.unit, chosen, opened, catalog)).toBe(opened.qty)
  })

  // Here 70 isn't the stored amount, so it was typed, and may have been meant in grams from the
  // start. Converting it would give 70000.
  it.each([
    { what: 'a new ingredient', stored: undefined },
    { what: 'one that was 80 grams', stored: aRow({ qty: '0.08' }) },
  ])('leaves a figure that was typed for $what', ({ stored }) => {
    expect(qtyTextIn('غرام', aRow({ qty: '70' }), stored, CATALOG)).toBe('70')
  })
})

describe('the cost as typed', () => {
  const costOf = (form: RecipeForm) => costRecipeForm(form, 'bread', CATALOG)

  it('is that of one unit, and tells what each row takes for the whole yield', () => {
    const rows = [
      aRow({ qty: '500', unit: 'غرام' }),
      aRow({ key: 'more', qty: '1' }),
      aRow({ key: 'oil', productId: 'oil', qty: '0.5', unit: 'لتر' }),
      aRow({ key: 'idle', productId: 'oil', qty: '' }),
    ]
    // The rows come to 1000, 2000 and 3000. Shared by 10 units that is 600, and the extra 0.1 adds
    // 100, which makes 700.
    const live = costOf(aForm(rows, { yields: '10', extra: '0.1' }))
    expect(live).toMatchObject({ cost: 700, hasLines: true, isWhole: true, missing: [], problem: null })
    // Row costs aren't divided by the yield. Two rows of one product each keep their own cost, and
    // a row without a quantity has no entry.
    expect([...live.rowCost]).toEqual([
      ['row', 1_000],
      ['more', 2_000],
      ['oil', 3_000],
    ])
  })

  it('names what has no cost, and leaves no profit to be told from the rest', () => {
    const rows = [
      aRow(),
      aRow({ key: 'free', productId: 'free' }),
      aRow({ key: 'typed', productId: undefined, name: ' سكر ' }),
      aRow({ key: 'gone', productId: 'deleted', name: 'صنف محذوف' }),
    ]
    expect(costOf(aForm(rows))).toMatchObject({ cost: 2_000, missing: ['ماء', 'سكر'], isWhole: false })
    // A deleted product has no name to list, so an empty missing list doesn't prove that the cost
    // is whole.
    expect(costOf(aForm(rows.slice(3)))).toMatchObject({ missing: [], isWhole: false })
  })

  it.each([
    { productId: 'bread', problem: 'لا يمكن أن يكون الصنف من مكوناته.' },
    { productId: 'dough', problem: expect.stringContaining('المكونات تدور في حلقة') },
  ])('is none where the recipe leads back to itself by $productId', ({ productId, problem }) => {
    // The first case names bread itself; the second reaches it through the dough.
    const catalog = [...CATALOG, aProduct({ id: 'bread', trackStock: false, recipe: aRecipe({ dough: 1 }) })]
    const live = costRecipeForm(aForm([aRow({ productId })]), 'bread', catalog)
    expect(live).toMatchObject({ cost: 0, problem, isWhole: false })
  })
})

it.each([
  { yields: '0', isRefused: true },
  { yields: '-2', isRefused: true },
  { yields: '', isRefused: false },
])('refuses to make nothing, and takes no number for one: "$yields"', ({ yields, isRefused }) => {
  // The form needs a row, since the yield is judged only once there is a line.
  const { problem } = costRecipeForm(aForm([aRow()], { yields }), 'bread', CATALOG)
  expect(problem !== null).toBe(isRefused)
})

describe('a recipe that is opened', () => {
  // All three settings differ from their defaults, which recipeOfForm leaves out, so each must
  // survive the way through the form.
  const stored: Recipe = aRecipe({ flour: 0.25, deleted: 2 }, { yields: 4, extra: 1_250, consume: false })
  const opened = recipeFormOf(stored, CATALOG)

  it('is the same again until something is typed, also with a deleted ingredient', () => {
    expect(opened).toMatchObject({ yields: '4', extra: '1.25', consume: false })
    expect(opened.rows.map(({ name, qty, unit }) => `${name} ${qty} ${unit}`)).toEqual([
      'دقيق 0.25 كغ',
      'صنف محذوف 2 ',
    ])
    expect(sameRecipe(opened, stored, CATALOG)).toBe(true)
  })

  // A name without a product counts as a new ingredient even if it matches one in the catalogue. A
  // row without a quantity yields no line, so saving it would change nothing.
  it.each<{ what: string; change: Partial<RecipeForm>; isSame: boolean }>([
    { what: 'another yield', change: { yields: '5' }, isSame: false },
    { what: 'its switch', change: { consume: true }, isSame: false },
    {
      what: 'a typed ingredient',
      change: { rows: [...opened.rows, aRow({ productId: undefined })] },
      isSame: false,
    },
    {
      what: 'a row without a quantity',
      change: { rows: [...opened.rows, aRow({ qty: '' })] },
      isSame: true,
    },
  ])('after $what: same $isSame', ({ change, isSame }) => {
    expect(sameRecipe({ ...opened, ...change }, stored, CATALOG)).toBe(isSame)
  })
})

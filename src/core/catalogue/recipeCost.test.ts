/*
 * Checks what one unit of a recipe costs, what it draws from stock and how loops among recipes are
 * refused. The cases share a small catalogue in which each ingredient stands for a different way
 * of being costed or counted. Changing a cost or a flag there therefore alters the worked figures
 * in several cases.
 */
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { recipeCost, recipeProblem } from './recipeCost'
import type { Recipe } from './recipes'

/**
 * The name repeats the id, so the loop message can be checked by ids. Untracked and with a recipe,
 * such a product is costed through its lines.
 */
const made = (id: string, recipe: Recipe) => aProduct({ id, name: id, trackStock: false, recipe })

/**
 * Salt and water both cost 0, but only water says so on purpose, so salt is reported as missing.
 * One onion makes three sauces, about 333.33 each.
 */
const catalog = [
  aProduct({ id: 'rice', costPrice: 3_000, unit: 'كيلو' }),
  aProduct({ id: 'onion', costPrice: 1_000 }),
  aProduct({ id: 'salt', costPrice: 0 }),
  aProduct({ id: 'water', costPrice: 0, costsNothing: true }),
  aProduct({ id: 'spice', costPrice: 100, trackStock: false }),
  aProduct({ id: 'dough', costPrice: 0, recipe: aRecipe({ rice: 0.5 }) }),
  made('sauce', aRecipe({ onion: 1 }, { yields: 3 })),
  made('garnish', aRecipe({ onion: 0.5 }, { consume: false })),
]

describe('recipeCost', () => {
  // Cost, absorbed and uses are for one unit. The pot gives 2 × 3,000 / 20 = 300, plus 250 of
  // extra that is not divided by the yield. Six sauces and an onion give 2,000 + 1,000; a sauce
  // taken as 333 would lose 2. Absorbed is the share of the cost that no drawn ingredient carries.
  it.each([
    {
      of: 'a pot of 20 plates',
      recipe: aRecipe({ rice: 2 }, { yields: 20, extra: 250 }),
      cost: 550,
      absorbed: 250,
      uses: { rice: 0.1 },
    },
    {
      of: 'an ingredient that nobody counts',
      recipe: aRecipe({ spice: 2 }),
      cost: 200,
      absorbed: 0,
      uses: { spice: 2 },
    },
    {
      of: 'that ingredient in a production run',
      recipe: aRecipe({ spice: 2 }),
      options: { consumeAll: true },
      cost: 200,
      absorbed: 0,
      uses: {},
    },
    {
      of: 'water that costs nothing',
      recipe: aRecipe({ water: 2 }),
      cost: 0,
      absorbed: 0,
      uses: { water: 2 },
    },
    {
      of: 'a sauce, rounded only at the end',
      recipe: aRecipe({ sauce: 6, onion: 1 }),
      cost: 3_000,
      absorbed: 0,
      uses: { onion: 3 },
    },
    {
      of: 'a dish that leaves stock alone, its sauce too',
      recipe: aRecipe({ rice: 1, sauce: 3 }, { consume: false }),
      cost: 4_000,
      absorbed: 4_000,
      uses: {},
    },
    {
      of: 'a garnish that leaves stock alone',
      recipe: aRecipe({ rice: 1, garnish: 1 }),
      cost: 3_500,
      absorbed: 500,
      uses: { rice: 1 },
    },
    {
      of: 'that garnish in a production run',
      recipe: aRecipe({ garnish: 1 }),
      options: { consumeAll: true },
      cost: 500,
      absorbed: 0,
      uses: { onion: 0.5 },
    },
    {
      of: 'a dish without onion, in its sauce neither',
      recipe: aRecipe({ rice: 1, onion: 1, sauce: 3 }),
      options: { omit: ['onion'] },
      cost: 3_000,
      absorbed: 0,
      uses: { rice: 1 },
    },
    {
      of: 'stocked dough that has no cost yet',
      recipe: aRecipe({ dough: 2 }),
      cost: 3_000,
      absorbed: 0,
      uses: { dough: 2 },
    },
  ])('of $of', ({ recipe, options, cost, absorbed, uses }) => {
    // The costed product need not be in the catalogue; its id only starts the path that detects
    // loops.
    const costing = recipeCost({ id: 'dish', recipe }, catalog, options)
    expect(costing).toMatchObject({ cost, absorbed, missing: [] })
    expect(Object.fromEntries(costing.uses.map((use) => [use.productId, use.qty]))).toEqual(uses)
  })

  it('goes on past ingredients without a cost, and names them', () => {
    // The lines keep the figures of the whole yield, so rice shows 6,000, while the cost is for
    // one of two units: 3,000.
    const recipe = aRecipe({ deleted: 1, salt: 1, rice: 2 }, { yields: 2 })
    expect(recipeCost({ id: 'dish', recipe }, catalog)).toMatchObject({
      cost: 3_000,
      missing: ['deleted', 'salt'],
      lines: [
        { productId: 'deleted', name: '', missing: true, gone: true },
        { productId: 'salt', cost: 0, missing: true },
        { productId: 'rice', unit: 'كيلو', qty: 2, unitCost: 3_000, cost: 6_000, missing: false },
      ],
    })
  })

  // The limit counts the path above an ingredient. With 12 recipes the rice has 12 above it and
  // passes; with 13 it is refused, and the reported path holds 13 links and the rice.
  it.each([
    { recipes: 12, cost: 3_000, cycleLength: undefined },
    { recipes: 13, cost: 0, cycleLength: 14 },
  ])('of a chain of $recipes recipes', ({ recipes, cost, cycleLength }) => {
    // Each link uses one of the next and the last uses rice, so its cost of 3,000 travels up
    // unchanged.
    const link = (at: number) =>
      made(`link-${at}`, aRecipe({ [at === recipes - 1 ? 'rice' : `link-${at + 1}`]: 1 }))
    const chain = Array.from({ length: recipes }, (_link, at) => link(at))
    const costing = recipeCost(link(0), [...catalog, ...chain])
    expect([costing.cost, costing.cycle?.length]).toEqual([cost, cycleLength])
  })
})

// The typed recipe is judged before it is stored: sauce leads to stew, whose stored recipe leads
// back to sauce. Without an id there is nothing for the stew to lead back to.
it.each([
  { id: 'onion', uses: 'onion', problem: 'لا يمكن أن يكون الصنف من مكوناته.' },
  {
    id: 'sauce',
    uses: 'stew',
    problem: 'المكونات تدور في حلقة (sauce ← stew ← sauce): صنف يدخل في مكونات نفسه.',
  },
  { id: undefined, uses: 'stew', problem: null },
])('judges a recipe of $id that uses $uses', ({ id, uses, problem }) => {
  const withStew = [...catalog, made('stew', aRecipe({ sauce: 1 }))]
  expect(recipeProblem(id, aRecipe({ [uses]: 1 }), withStew)).toBe(problem)
})

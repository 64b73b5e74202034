/*
 * Checks how recipe lines are cleaned, scaled and followed from one product to another. The
 * fixtures build products and recipes in memory, so each case hands its data straight to the
 * functions. Scaling ends in the same cleaning that the first cases test.
 */
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { brokenPieces, cleanRecipe, recipeDependents, scaleRecipe } from './recipes'

describe('cleanRecipe', () => {
  it('joins repeated ingredients and stores no default', () => {
    const lines = [
      { productId: 'rice', qty: 0.1 },
      { productId: 'oil', qty: -1 },
      { qty: 1 },
      { productId: 'rice', qty: '0.2' },
    ]
    // 0.1 and '0.2' add up to 0.3 without a floating-point tail. The extra of 0.4 rounds to 0 and
    // is left out, and strict equality would also notice a field left as undefined.
    expect(cleanRecipe({ lines, yields: 1, extra: 0.4, consume: true })).toStrictEqual(aRecipe({ rice: 0.3 }))
  })

  it('drops a recipe without a usable line', () => {
    expect(cleanRecipe({ lines: [{ productId: 'rice', qty: 'كثير' }], yields: 4 })).toBeUndefined()
  })
})

it('scales the ingredients alone', () => {
  const rest = { yields: 20, extra: 250, consume: false }
  expect(scaleRecipe(aRecipe({ rice: 2 }, rest), 1.5)).toEqual(aRecipe({ rice: 3 }, rest))
  // A factor of 0 leaves no positive quantity, so the whole recipe goes.
  expect(scaleRecipe(aRecipe({ rice: 2 }), 0)).toBeUndefined()
})

it('names the pieces that a factor would cut up, and none that can be weighed or were cut before', () => {
  const catalog = [
    aProduct({ id: 'cup', name: 'كوب', unit: undefined }),
    aProduct({ id: 'milk', unit: 'لتر' }),
    aProduct({ id: 'lemon', unit: 'حبة' }),
  ]
  const recipe = aRecipe({ cup: 1, milk: 1, lemon: 0.5 })
  // 1.5 cups is reported; the lemon was already half a piece.
  expect(brokenPieces(recipe, 1.5, catalog)).toEqual(['«كوب» 1.5 حبة'])
  expect(brokenPieces(recipe, 2, catalog)).toEqual([])
})

it('follows a change of cost through recipes, but not through what has a cost of its own in stock', () => {
  const made = (id: string, from: string, trackStock = false, costPrice = 1_000) =>
    aProduct({ id, trackStock, costPrice, recipe: aRecipe({ [from]: 1 }) })
  const catalog = [
    made('meal', 'pizza'),
    made('pizza', 'flour'),
    made('bread', 'flour', true),
    made('toast', 'bread'),
    made('rusk', 'flour', true, 0),
    made('pudding', 'rusk'),
  ]
  // Meal comes last because it is listed before pizza and must wait for a second pass. Rusk,
  // tracked but without a cost, passes the change on to pudding and is not listed itself; bread's
  // own cost stops it before toast.
  expect(recipeDependents(catalog, ['flour']).map(({ id }) => id)).toEqual(['pizza', 'pudding', 'meal'])
})

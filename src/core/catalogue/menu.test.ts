/*
 * Checks which products the till offers, when a tap on a dish has to ask first, and how a price
 * turns into a recipe factor.
 */
import { aMenuEntry, aModifierGroup, aModifierOption, aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { asksChoice, sizeFactor, tillItems } from './menu'

const sizes = (...ids: string[]) => ids.map((productId) => ({ label: productId, productId }))

it('offers on the till only what is sold by itself', () => {
  // Flour goes as an ingredient without a price, while olives stay because they have one.
  const catalog = [
    aProduct({ id: 'pizza', recipe: aRecipe({ flour: 1, olives: 1 }) }),
    aProduct({ id: 'flour', salePrice: 0 }),
    aProduct({ id: 'cola', categoryId: 'drinks' }),
    ...['olives', 'large pizza', 'soup', 'extra cheese'].map((id) => aProduct({ id })),
  ]
  // Pizza lists itself as a size and still stays; only the large one is dropped.
  const menu = [
    aMenuEntry({ id: 'pizza', sizes: sizes('pizza', 'large pizza') }),
    aMenuEntry({ id: 'soup', hidden: true }),
  ]
  // Both are add-ons, but cola has a category and so is sold by itself too.
  const options = ['cola', 'extra cheese'].map((productId) => aModifierOption({ productId }))
  expect(tillItems(catalog, menu, [aModifierGroup({ options })]).map(({ id }) => id)).toEqual([
    'pizza',
    'cola',
    'olives',
  ])
})

// One size that is left is no choice, and neither is a group without options.
it.each([
  { dish: 'two sizes', entry: { sizes: sizes('product', 'large') }, asks: true },
  { dish: 'a second size that was deleted', entry: { sizes: sizes('product', 'deleted') }, asks: false },
  { dish: 'a group', entry: { groups: ['group'] }, asks: true },
  { dish: 'an empty group and a deleted one', entry: { groups: ['empty', 'deleted'] }, asks: false },
])('knows whether to ask about a dish with $dish', ({ entry, asks }) => {
  const groups = [aModifierGroup(), aModifierGroup({ id: 'empty', options: [] })]
  expect(asksChoice(aMenuEntry(entry), groups, [aProduct(), aProduct({ id: 'large' })])).toBe(asks)
})

// Steps are quarters: 2,100 / 2,000 × 4 is 4.2, rounded to 4, hence 1. The least is a quarter, and
// a price of 0 gives 1.
it.each([
  [2_000, 3_000, 1.5],
  [2_000, 2_100, 1],
  [4_000, 100, 0.25],
  [0, 3_000, 1],
])('scales a recipe from a size at %i to one at %i by %d', (from, to, factor) => {
  expect(sizeFactor(from, to)).toBe(factor)
})

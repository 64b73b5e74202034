/*
 * Checks where a sold line takes its cost and recipe from: today's catalogue, the invoice that it
 * returns, or the saved invoice being edited.
 */
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { linesWithRecipes } from './soldRecipes'

const catalog = [
  aProduct({ id: 'rice', costPrice: 3_000 }),
  aProduct({ id: 'dish', trackStock: false, recipe: aRecipe({ rice: 0.5 }, { extra: 100 }) }),
  aProduct({ id: 'bread', recipe: aRecipe({ rice: 1 }) }),
]

/**
 * The figure stands in both places, so an expected 700 or 50 tells which saved line was used.
 */
const costed = (costAtSale: number) => ({ costAtSale, recipe: { uses: [], absorbed: costAtSale } })

/**
 * Serves both as the invoice that is returned from and as the saved one under edit.
 */
const sale = {
  items: [
    anInvoiceLine({ productId: 'dish', ...costed(700) }),
    anInvoiceLine({ productId: 'dish', omit: ['oil', 'rice'], ...costed(50) }),
  ],
}

// Today's dish costs 0.5 × 3_000 + 100 = 1_600, and 100 without its rice. Index 0 in the return
// must count as a line, though it is falsy. "rice, oil" matches the saved "oil, rice", while
// "salt" matches nothing and falls back to the first saved line.
it.each([
  {
    of: 'a new sale, costed today',
    line: {},
    existing: undefined,
    costing: {
      costAtSale: 1_600,
      recipe: { uses: [{ productId: 'rice', qty: 0.5, cost: 3_000 }], absorbed: 100 },
    },
  },
  { of: 'a dish without its rice', line: { omit: ['rice'] }, existing: undefined, costing: costed(100) },
  {
    of: 'goods sold from their own stock',
    line: { productId: 'bread' },
    existing: undefined,
    costing: { costAtSale: 1 },
  },
  {
    of: 'a return of the first line',
    line: { sourceId: 'sale', sourceLine: 0 },
    existing: undefined,
    costing: costed(700),
  },
  {
    of: 'an edit, matched by what was left out',
    line: { omit: ['rice', 'oil'] },
    existing: sale,
    costing: costed(50),
  },
  { of: 'an edit without such a match', line: { omit: ['salt'] }, existing: sale, costing: costed(700) },
  {
    of: 'an edit of a sale older than the recipe',
    line: {},
    existing: { items: [anInvoiceLine({ productId: 'dish' })] },
    costing: { costAtSale: 1 },
  },
])('costs the line of $of', ({ line, existing, costing }) => {
  const given = anInvoiceLine({ productId: 'dish', ...line })
  // Each line comes in with a cost and a recipe of 1: where no costing is found, the cost stays
  // and the recipe must go.
  const lines = linesWithRecipes([{ ...given, ...costed(1) }], { catalog, invoiceOf: () => sale, existing })
  expect(lines).toStrictEqual([{ ...given, ...costing }])
})

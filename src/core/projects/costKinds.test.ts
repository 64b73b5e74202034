/*
 * Checks the order in which expenseCostKind decides: the nature of the expense first, then the
 * kind set on its listed category, then the built-in one, and "other" when none is found.
 */
import { expenseCostKind } from './costKinds'

describe('expenseCostKind', () => {
  // "constructor" is also a name that plain objects inherit, so the lookup by id must not take it
  // for a built-in kind.
  const categories = [
    { id: 'x-subc', costKind: 'labour' as const },
    { id: 'x-eqfuel' },
    { id: 'constructor' },
  ]

  it.each([
    { why: "the user's choice beats the built-in kind", expense: { categoryId: 'x-subc' }, kind: 'labour' },
    { why: 'its category is a built-in one', expense: { categoryId: 'x-eqfuel' }, kind: 'equipment' },
    { why: 'a built-in category is not in the list', expense: { categoryId: 'x-wage' }, kind: 'other' },
    { why: 'its category has no kind', expense: { categoryId: 'constructor' }, kind: 'other' },
    { why: 'it buys goods', expense: { categoryId: 'x-subc', stockPurchase: true }, kind: 'materials' },
    { why: 'it pays a supplier', expense: { supplierId: 'supplier-1', stockPurchase: true }, kind: null },
  ])('is $kind where $why', ({ expense, kind }) => {
    expect(expenseCostKind(expense, categories)).toBe(kind)
  })
})

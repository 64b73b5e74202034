/*
 * Pins down how spending is held against a budget, kind by kind, down to the exact Arabic
 * sentences shown. `budgetStatus` makes the rows that `overBudget` and `budgetWarning` then read,
 * while `budgetProblem` and `cleanBudget` work on the typed budget alone.
 */
import { budgetProblem, budgetStatus, budgetWarning, cleanBudget, overBudget } from './budgets'

describe('a budget', () => {
  // The state follows the rounded percentage: 1,599 of 2,000 is 79.95%, which becomes 80 and so is
  // near. Spending all 2,000 leaves 0, which isn't below zero, so that is near too.
  it.each([
    { spent: undefined, pct: 0, state: 'ok' },
    { spent: 1_598, pct: 79.9, state: 'ok' },
    { spent: 1_599, pct: 80, state: 'near' },
    { spent: 2_000, pct: 100, state: 'near' },
    { spent: 2_001, pct: 100.1, state: 'over' },
  ])('of 2000 is $state with $spent spent', ({ spent, pct, state }) => {
    const rows = budgetStatus({ materials: spent, labour: 5 }, { materials: 2_000, labour: 0 })
    expect(rows).toMatchObject([{ kind: 'materials', label: 'مواد', pct, state, left: 2_000 - (spent ?? 0) }])
  })

  it('names first the kind that is furthest over', () => {
    const rows = budgetStatus(
      { materials: 11, labour: 10, other: 50 },
      { materials: 10, labour: 10, other: 10 },
    )
    // `other` has -40 left and `materials` -1; `labour` has exactly 0 left, so it isn't over.
    expect(overBudget(rows).map(({ kind }) => kind)).toEqual(['other', 'materials'])
  })

  // Amounts are whole thousandths: 900 + 101 passes 1,000 by 1, written as 0.001.
  it.each([
    { spent: 900, amount: 100, warning: null },
    { spent: 900, amount: 101, warning: 'هذا يتجاوز ميزانية المقاولين الفرعيين بـ 0.001.' },
    { spent: 1_000, amount: 50, warning: 'هذا يتجاوز ميزانية المقاولين الفرعيين بـ 0.05.' },
    {
      spent: 1_100,
      amount: 50,
      warning: 'ميزانية المقاولين الفرعيين متجاوزة أصلًا بـ 0.1، وهذا يزيدها إلى 0.15.',
    },
    { spent: 1_100, amount: 0, warning: null },
  ])('of 1000 with $spent spent answers $amount more with $warning', ({ spent, amount, warning }) => {
    const [row] = budgetStatus({ subcontract: spent }, { subcontract: 1_000 })
    expect(budgetWarning(row, amount)).toBe(warning)
  })

  it('is refused for the first kind that cannot be read', () => {
    // The order of `COST_KINDS` decides which kind is named, not the order of the typed keys.
    expect(budgetProblem({ other: Number.NaN, materials: -1 })).toBe('اكتب ميزانية المواد بالأرقام.')
    expect(budgetProblem({ other: Number.NaN })).toBe('اكتب ميزانية المصاريف الأخرى بالأرقام.')
    expect(budgetProblem({ labour: 0 })).toBeNull()
  })

  it('is stored without its zeros', () => {
    expect(cleanBudget({ materials: 0, labour: 5_000 })).toStrictEqual({ labour: 5_000 })
    expect(cleanBudget({ materials: 0 })).toBeUndefined()
  })
})

/*
 * Takes one fund of two batches through `fundFigures` and then `fundRounds`, and checks both
 * resulting rows. The costs are dated so that going by day and going by work item would give
 * different rounds.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aContract, aFundStatement, aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { fundFigures } from './fundFigures'
import { fundRounds } from './fundRounds'

it('charges a work item to its own batch, all else to the round of its day, and carries the rest on', () => {
  const projectId = 'project-1'
  const { holds, entries } = fundedWith(
    { date: '2024-05-01', amount: 1_000, workItems: [{ id: 'roof', name: 'السقف', planned: 150 }] },
    { date: '2024-05-20', amount: 2_000 },
  )
  const figures = fundFigures(aProject(), aContract({ earn: 'both', feePct: 10, fee: 500 }), {
    holds,
    entries: [...entries, aPartyEntry({ projectId, date: '2024-05-21', amount: 400 })],
    expenses: [
      anExpense({ id: 'early', projectId, date: '2024-04-28', amount: 300 }),
      anExpense({ id: 'late', projectId, date: '2024-05-25', amount: 200, workItemId: 'roof' }),
    ],
    statements: [aFundStatement({ date: '2024-05-22', fee: 70, feePart: 70 })],
  })
  // Round 1 closes at 1,000 - 500 - 50 = 450, the 50 being 10% of what was spent. Round 2 closes
  // at 450 + 2,000 - 400 - 70 = 1,980: of the contract's fixed 500, only the 70 that a statement
  // billed counts.
  expect(fundRounds(figures)).toMatchObject([
    {
      carried: 0,
      spent: 500,
      untaggedSpent: 300,
      items: [{ spent: 200, left: -50 }],
      earned: 50,
      closing: 450,
    },
    { carried: 450, received: 2_000, returned: 400, spent: 0, earned: 70, closing: 1_980 },
  ])
})

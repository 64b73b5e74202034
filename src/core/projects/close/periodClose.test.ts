/*
 * Holds the close of a period to figures that it must agree with: the profit in a project's own
 * file, and the sums of the quarters within the year. Those two rules run on random books. Small
 * books made by hand cover costs of a deleted project and money paid back to a client.
 */
import fc from 'fast-check'

import { anExpense } from '@/core/money/testing/fixtures'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { fundInputsOf } from '@/core/projects/fund/fundCostLines'
import { projectFiguresWithFunding } from '@/core/projects/fund/fundFigures'
import { aHold, aProject } from '@/core/projects/testing/fixtures'
import { anyProjectBooks } from '@/core/projects/testing/randomRecords'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { periodClose } from './periodClose'

const YEAR = { from: '2024-01-01', to: '2024-12-31' }
/**
 * Uneven on purpose of coverage: the last stretch is half a year, and the three fill the year
 * without a gap or an overlap. Either one would break the sums below.
 */
const QUARTERS = [
  { from: '2024-01-01', to: '2024-03-31' },
  { from: '2024-04-01', to: '2024-06-30' },
  { from: '2024-07-01', to: '2024-12-31' },
]

describe('the close of a period', () => {
  it('gives each project the profit that stands in its file', () => {
    fc.assert(
      fc.property(anyProjectBooks, (books) => {
        for (const { projectId, profit } of periodClose(books, YEAR).projects) {
          const project = books.projects.find(({ id }) => id === projectId)
          if (!project) throw new Error(projectId)
          const file = projectFiguresWithFunding(project, fundInputsOf(books, projectId))
          expect(profit).toBe(file.profit)
        }
      }),
      { numRuns: 300 },
    )
  })

  it('counts what was spent on a project that is gone as the cost of running the business', () => {
    const expenses = [anExpense({ amount: 700, date: '2024-05-07', projectId: 'deleted' })]
    // No project earned anything, so the net is 0 less the 700 that became an overhead.
    expect(periodClose({ projects: [], expenses }, YEAR).net).toBe(-700)
  })

  it.each([
    { money: 'advance', funding: 'fixed' },
    { money: 'fund', funding: 'client' },
  ] as const)('holds no $money that was paid back to the client from his account', ({ money, funding }) => {
    const projects = [aProject({ contractValue: 10_000, funding })]
    const projectHolds = [aHold({ kind: money, entryId: 'entry-1', amount: 1_000, date: '2024-05-07' })]
    const received = aPartyEntry({ amount: -1_000, date: '2024-05-07' })
    const refund = aPartyEntry({ id: 'refund', amount: 700, date: '2024-05-08' })
    // Both kinds of money are capped by the client's credit. The first entry gives him 1,000, all
    // of it held, so the closing is -1,000; the refund lowers the credit to 300, and the closing
    // to -300.
    const balance = (...entries: PartyEntry[]) =>
      periodClose({ projects, projectHolds, entries }, YEAR).projects[0]?.closing
    expect([balance(received), balance(received, refund)]).toEqual([-1_000, -300])
  })

  it('adds up, quarter by quarter, to that of the year', () => {
    fc.assert(
      fc.property(anyProjectBooks, (books) => {
        const quarters = QUARTERS.map((quarter) => periodClose(books, quarter))
        const year = periodClose(books, YEAR)
        // Only flows are added up. Opening and closing are standings on a day, so their sum over
        // quarters means nothing.
        expect(sumOf(quarters, ({ net }) => net)).toBe(year.net)
        expect(sumOf(quarters, ({ totals }) => totals.spent)).toBe(year.totals.spent)
      }),
      { numRuns: 300 },
    )
  })
})

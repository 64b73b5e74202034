/*
 * Checks both ways to a printed sheet: a statement given straight to `fundSheetView`, and one that
 * `runningStatement` first builds from the fund's figures. The running cases share one set of
 * inputs and vary only the contract. `toMatchObject` ignores extra fields, so a field that must
 * stay out is checked by itself.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aContract, aFundLine, aFundStatement, aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { fundFigures } from './fundFigures'
import { fundSheetView, runningStatement } from './fundSheet'

it('groups a statement by kind, and adds it to what came before', () => {
  const lines = [aFundLine({ amount: 100 }), aFundLine({ kind: 'materials', amount: 400 })]
  const view = fundSheetView(
    aFundStatement({ lines, fee: 50, margin: -20, spentBefore: 1_000, earnedBefore: 100 }),
  )
  // The lines' 500 + 50 fee - 20 margin make 530; with the 1,100 billed before, 1,630.
  expect(view).toMatchObject({
    groups: [
      { label: 'مواد', total: 400 },
      { label: 'مصاريف أخرى', total: 100 },
    ],
    total: 530,
    before: 1_100,
    toDate: 1_630,
  })
  expect(view).not.toHaveProperty('items')
})

describe('the running statement', () => {
  const project = aProject()
  const cost = (id: string, amount: number, workItemId?: string) =>
    anExpense({ id, projectId: project.id, amount, workItemId })
  // No batch has 'removed-item', so its 100 joins the 200 without an item in the last group. The
  // costs come to 1,000, which leaves 4,000 of the 5,000.
  const inputs = {
    ...fundedWith({ amount: 5_000, workItems: [{ id: 'roof', name: 'السقف', planned: 900 }] }),
    expenses: [cost('a', 700, 'roof'), cost('b', 200), cost('c', 100, 'removed-item')],
  }
  const running = (contract = aContract()) =>
    runningStatement(project, fundFigures(project, contract, inputs), '2024-06-01')

  it('shows the whole fund by work item', () => {
    expect(running()).toMatchObject({ id: 'running:project-1', number: 0, left: 4_000 })
    expect(fundSheetView(running()).items).toMatchObject([
      { name: 'السقف', round: 1, planned: 900, spentToDate: 700, total: 700 },
      { name: 'بدون بند', total: 300 },
    ])
  })

  it('names a fee only where there is one', () => {
    expect(running()).not.toHaveProperty('feeLabel')
    expect(running(aContract({ earn: 'pct', feePct: 10 }))).toMatchObject({
      fee: 100,
      feeLabel: 'أتعاب 10% على المصروفات',
    })
    // Here `fee` is one sum of both earnings, so the label names no percent.
    expect(running(aContract({ earn: 'both', feePct: 10 })).feeLabel).toBe('الأتعاب')
  })
})

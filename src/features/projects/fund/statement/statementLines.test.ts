/*
 * Pins down the order, labels, amounts and tones of the lines that statementLines and draftSums
 * make. The statements come from fixtures and `read` cuts each line down to what is compared, so
 * keys and weights are not checked here.
 */
import { statementDraft } from '@/core/projects/fund/fundDraft'
import { fundFigures } from '@/core/projects/fund/fundFigures'
import { aContract, aFundLine, aFundStatement, aProject } from '@/core/projects/testing/fixtures'
import { draftSums, type StatementLine, statementLines } from './statementLines'

/**
 * A line without a tone gives two entries, so an expected pair also proves that the line is
 * unmarked.
 */
const read = (lines: readonly StatementLine[]) =>
  lines.map(({ label, amount, tone }) => (tone ? [label, amount, tone] : [label, amount]))

const costs = [
  aFundLine({ key: 'x:steel', kind: 'materials', label: 'حديد', amount: 3_000 }),
  aFundLine({ key: 'x:back', kind: 'materials', label: 'نقل (فرق تعديل)', amount: -1_000 }),
]

it('adds the costs up by kind, then what was earned, and what the earlier statements billed', () => {
  // The costs come to 3,000 - 1,000 = 2,000. With the fee of 200 and the margin of -50 that makes
  // 2,150, and the 900 + 100 from before bring it to 3,150.
  const statement = aFundStatement({
    lines: costs,
    fee: 200,
    margin: -50,
    spentBefore: 900,
    earnedBefore: 100,
  })
  expect(read(statementLines(statement))).toEqual([
    ['مواد', 2_000],
    ['07/05/2024 · حديد', 3_000],
    ['07/05/2024 · نقل (فرق تعديل)', -1_000, 'out'],
    ['الأتعاب', 200],
    ['يخصم: ما زاد على السعر المتفق عليه', -50, 'out'],
    ['مجموع الكشف', 2_150],
    ['الكشوف السابقة', 1_000],
    ['المصروف حتى الآن', 3_150],
  ])
})

it('shows of an empty statement nothing but its sums', () => {
  expect(read(statementLines(aFundStatement({ number: 0 })))).toEqual([
    ['المصروفات والأتعاب حتى تاريخه', 0],
    ['المصروف حتى الآن', 0],
  ])
})

it('foretells who pays the next statement', () => {
  const project = aProject({ funding: 'client' })
  const figures = fundFigures(project, aContract({ earn: 'pct', feePct: 10 }), {})
  // 2,000 + 200 makes 2,200; 1,500 of it comes from the fund and 700 stays owed. The -700 left is
  // read as 700, marked `out`.
  const spent = { ...figures, pending: costs, received: 1_500, left: -700, unbilled: 2_000, feeUnbilled: 200 }
  const draft = statementDraft(project, spent, { spendable: 1_500 })
  expect(read(draftSums(draft, spent.terms, 'العميل'))).toEqual([
    ['أتعاب 10% على المصروفات', 200],
    ['مجموع الكشف', 2_200],
    ['من العهدة', 1_500, 'in'],
    ['يبقى على العميل', 700, 'out'],
    ['صرفت أكثر من العهدة بـ', 700, 'out'],
  ])
})

/*
 * Checks where a client fund stands as money comes in, is spent, billed and given back, and the
 * messages and profit drawn from that. Most cases build books from fixtures and run them through
 * `fundFigures`, so they also cover the cost lines and statements beneath it. Amounts are in
 * thousandths: 1,000,000 is shown as 1,000.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import {
  aContract,
  aFundLine,
  aFundStatement,
  aLabourDay,
  anEquipmentDay,
  aProject,
  fundedWith,
} from '@/core/projects/testing/fixtures'
import { anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import {
  fundFigures,
  fundReturnProblem,
  fundSpendWarning,
  fundSummaryLine,
  lowFunds,
  projectFiguresWithFunding,
} from './fundFigures'

const project = aProject({ funding: 'client' })
const projectId = project.id
const tenPercent = aContract({ earn: 'pct', feePct: 10 })
const spending = (amount: number) => ({ expenses: [anExpense({ projectId, amount })] })

// The fee is taken with the cost: 7,300 and its 730 leave 1,970 of 10,000, just under the low line
// of 2,000, while 3,000 and 300 leave 6,700.
it.each([
  { spent: 3_000, figures: { feeUnbilled: 300, left: 6_700, lowLine: 2_000, low: false } },
  { spent: 7_300, figures: { left: 1_970, low: true } },
])('takes $spent and its fee off the fund before any statement', ({ spent, figures }) => {
  expect(
    fundFigures(project, tenPercent, { ...fundedWith({ amount: 10_000 }), ...spending(spent) }),
  ).toMatchObject(figures)
})

describe('a statement for more than the fund holds', () => {
  const inputs = {
    ...fundedWith({ amount: 1_000_000 }),
    ...spending(1_200_000),
    statements: [aFundStatement({ invoiceId: 'invoice-1', lines: [aFundLine({ amount: 1_200_000 })] })],
    invoices: [anInvoice({ projectId, total: 1_200_000 })],
    payments: [aPayment({ amount: 1_000_000, fromBalance: true })],
  }
  const figures = fundFigures(project, undefined, inputs)

  it('leaves the rest on the client', () => {
    expect(figures).toMatchObject({
      unbilled: 0,
      settled: 1_000_000,
      owedOnStatements: 200_000,
      left: -200_000,
    })
    expect(fundSummaryLine(figures)).toBe('استُلم 1,000 · صُرف 1,200 · على العميل 200')
    // Every project gets the same low figures, so only the status and the kind of funding can keep
    // these two out.
    const others = [aProject({ funding: 'client', status: 'done' }), aProject({ funding: 'fixed' })]
    expect(lowFunds([...others, project], () => figures)).toEqual([
      { project, left: -200_000, overspent: true },
    ])
  })

  it('asks for nothing that was waived', () => {
    // The adjustment lowers what is due on the invoice, so `left` rises from -200,000 to 0 with
    // it.
    const entries = [...inputs.entries, aPartyEntry({ kind: 'adjustment', amount: -200_000 })]
    expect(fundFigures(project, undefined, { ...inputs, entries })).toMatchObject({
      owedOnStatements: 0,
      left: 0,
    })
  })

  // Without its invoice the statement is not live, so its cost is pending again and `left` stays
  // at -200,000. The number still counts as used, so the next is 2.
  it('counts for nothing but its number once its invoice is deleted', () => {
    const afterwards = fundFigures(project, undefined, { ...inputs, invoices: [] })
    expect(afterwards).toMatchObject({
      statements: [],
      unbilled: 1_200_000,
      settled: 0,
      left: -200_000,
      nextNumber: 2,
    })
  })
})

// The fee is 10% of 1,000,000, since labour borne by the contractor earns none. From 100,000 go
// 30,000 of labour, then 5,000 for his own machine.
it('takes the fees as the profit, less what the contractor bears and his own machines', () => {
  const inputs = {
    ...spending(1_000_000),
    contract: { ...tenPercent, labourOn: 'contractor' as const },
    labourDays: [aLabourDay({ rate: 30_000 })],
    equipmentDays: [anEquipmentDay({ owned: true, rate: 5_000 })],
  }
  expect(projectFiguresWithFunding(project, inputs)).toMatchObject({
    profitBeforeOwn: 70_000,
    profit: 65_000,
  })
  expect(projectFiguresWithFunding(aProject(), inputs).profitBeforeOwn).toBe(-1_030_000)
})

// The fee counts here too: 900,000 + 90,000 uses up 990,000 exactly and passes, while 950,000 +
// 95,000 exceeds 1,000,000 by 45,000, shown as 45. In the last case 100 + 10 has already emptied
// the fund, so the whole amount falls on the client.
it.each([
  { batches: [{ amount: 990_000 }], spent: 0, amount: 900_000, warning: null },
  { batches: [], spent: 0, amount: 900_000, warning: null },
  {
    batches: [{ amount: 1_000_000 }],
    spent: 0,
    amount: 950_000,
    warning: 'هذا أكثر من الباقي من العهدة بـ 45، ويُحسب الفرق على العميل في الكشف القادم.',
  },
  {
    batches: [{ amount: 110 }],
    spent: 100,
    amount: 1,
    warning: 'العهدة نفدت: هذا المبلغ كله يُحسب على العميل في الكشف القادم.',
  },
])('says $warning before a spend', ({ batches, spent, amount, warning }) => {
  const figures = fundFigures(project, tenPercent, { ...fundedWith(...batches), ...spending(spent) })
  expect(fundSpendWarning(figures, amount)).toBe(warning)
})

// The limit is the smaller of `left` and the credit, and returning exactly that much is allowed.
// The amount is checked first, then the fund, then the credit, which decides the message when
// several apply.
it.each([
  { amount: 300_000, left: 500_000, credit: 300_000, problem: null },
  { amount: 400_000, left: 500_000, credit: 300_000, problem: 'أكثر ما يمكن إرجاعه 300.' },
  { amount: 1, left: 500_000, credit: 0, problem: 'رصيد العميل لدى الشركة لا يكفي للإرجاع.' },
  { amount: 1, left: -20_000, credit: 300_000, problem: 'لا باقي في العهدة لإرجاعه.' },
  { amount: 0, left: 500_000, credit: 300_000, problem: 'اكتب المبلغ الذي أعدته للعميل.' },
])('answers giving back $amount of $left with $problem', ({ amount, left, credit, problem }) => {
  expect(fundReturnProblem(amount, { left, unbilled: 0 }, credit)).toBe(problem)
})

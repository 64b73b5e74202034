/*
 * Checks how a payment plan is judged on one fixed day: the state, value and lateness of its
 * tranches, the overdue list across projects, then the answers to typed input. Both trancheViews
 * and overdueTranches are handed that day, since they would otherwise fall back on the current
 * date.
 */
import { aProject, aTranche } from '@/core/projects/testing/fixtures'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { overdueTranches, trancheProblem, trancheViews } from './tranches'

const today = '2024-05-07'

describe('trancheViews', () => {
  const his = { customerId: 'customer-1', total: 5_000 }
  const invoices = [
    anInvoice({ id: 'open' }),
    anInvoice({ id: 'paid' }),
    anInvoice({ ...his, id: 'cheaper' }),
    anInvoice({ ...his, id: 'covered' }),
  ]
  // No payment names "covered". "cheaper" takes 10,000 for a total of 5,000, and the surplus
  // settles the other sale of the same customer, which then counts as collected.
  const payments = [
    aPayment({ invoiceId: 'open', amount: 1 }),
    aPayment({ invoiceId: 'paid' }),
    aPayment({ invoiceId: 'cheaper', amount: 10_000 }),
  ]

  it.each([
    { why: 'is due today', fields: { dueOn: today }, state: 'planned', overdue: false },
    { why: 'has no day', fields: { dueOn: undefined }, state: 'planned', overdue: false },
    { why: 'is billed and partly paid', fields: { invoiceId: 'open' }, state: 'invoiced', overdue: true },
    { why: 'is billed and paid', fields: { invoiceId: 'paid' }, state: 'collected', overdue: false },
    { why: 'is paid by another sale', fields: { invoiceId: 'covered' }, state: 'collected', overdue: false },
    { why: 'lost its invoice', fields: { invoiceId: 'gone' }, state: 'planned', overdue: true },
    { why: 'was marked by hand', fields: { collectedOn: today }, state: 'collected', overdue: false },
  ])('is $state for a tranche that $why', ({ fields, state, overdue }) => {
    // One day before today, so a row is late unless it sets another day or its state clears it.
    const tranche = aTranche({ dueOn: '2024-05-06', ...fields })
    expect(trancheViews([tranche], {}, invoices, payments, [], today)).toMatchObject([{ state, overdue }])
  })

  it('values a percent from the contract, and puts a tranche without a day last', () => {
    // 33% of 1,001 is 330.33, which comes out as 330. A missing day sorts as "9999-99", behind
    // 2030.
    const plan = [aTranche({ amount: undefined, pct: 33 }), aTranche({ amount: 7, dueOn: '2030-01-01' })]
    expect(trancheViews(plan, { contractValue: 1_001 }, [], [], [], today).map(({ value }) => value)).toEqual(
      [7, 330],
    )
  })
})

it('lists what is overdue on unfinished projects, the longest first', () => {
  const projects = [
    aProject({ id: 'reopened', status: 'active', closedAt: today }),
    aProject({ id: 'paused', status: 'paused' }),
    aProject({ id: 'closed', closedAt: today }),
  ]
  // The closed project's tranche is the oldest and would lead the list if finished projects
  // counted. The June one is not due yet, so "reopened" appears once.
  const tranches = [
    aTranche({ projectId: 'reopened', dueOn: '2024-05-02' }),
    aTranche({ projectId: 'reopened', dueOn: '2024-06-01' }),
    aTranche({ projectId: 'paused', dueOn: '2024-05-01' }),
    aTranche({ projectId: 'closed', dueOn: '2024-04-01' }),
  ]
  const overdue = overdueTranches(projects, tranches, [], [], [], today)
  expect(overdue.map(({ project }) => project.id)).toEqual(['paused', 'reopened'])
})

// The first failing check answers. An amount of 5 does not excuse a percent of 101, while exactly
// 100 passes.
it.each([
  { typed: { label: ' ', amount: 5 }, problem: 'اكتب اسم الدفعة، مثل «دفعة مقدمة».' },
  { typed: { label: 'أولى', amount: 0 }, problem: 'اكتب مبلغ الدفعة أو نسبتها من العقد.' },
  { typed: { label: 'أولى', amount: 5, pct: 101 }, problem: 'النسبة لا تزيد على 100%.' },
  { typed: { label: 'أولى', pct: 100 }, problem: null },
])('answers the tranche $typed with $problem', ({ typed, problem }) => {
  expect(trancheProblem(typed)).toBe(problem)
})

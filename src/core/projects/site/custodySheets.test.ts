/*
 * Follows one custody through a feed, three spends and a return, and checks both papers made from
 * those moves. The lists below are shared by the two tests, and the running balance they give is
 * 1,000, 700, 300, 100 and then -400. A voucher picks out one step of that run, while the
 * statement shows the run itself, whole or cut at a day.
 */
import { anExpense, aTransfer } from '@/core/money/testing/fixtures'
import { aCustody, aProject } from '@/core/projects/testing/fixtures'
import { custodyStatementView, custodyVoucherView } from './custodySheets'

const ACCOUNT = 'money:custody-1'

const feed = aTransfer({ id: 'feed', date: '2024-05-01', from: 'bank:b1', to: ACCOUNT, amount: 1_000 })
/**
 * The receiving account `gone` has no entry in `names`, so the voucher falls back to the id
 * itself.
 */
const later = aTransfer({ id: 'back', date: '2024-05-09', from: ACCOUNT, to: 'gone', amount: 200 })
/**
 * The empty note and the missing category leave a spend without words of its own, so the statement
 * shows the general label of a spend.
 */
const spend = (id: string, date: string, amount: number, projectId?: string) =>
  anExpense({ id, date, amount, projectId, method: 'custody-1', note: '', categoryId: undefined })

const inputs = {
  staffCustodies: [aCustody()],
  transfers: [feed, later, aTransfer({ id: 'elsewhere' })],
  expenses: [
    spend('a', '2024-05-02', 300),
    spend('b', '2024-05-03', 400, 'project-1'),
    spend('c', '2024-05-10', 500, 'deleted'),
  ],
  projects: [aProject()],
  names: new Map([['b1', 'مصرف الأمان ··1234']]),
}

it('shows a voucher with the balance as it was at its transfer', () => {
  expect(custodyVoucherView('feed', inputs)).toMatchObject({
    kind: 'feed',
    account: 'مصرف الأمان ··1234',
    before: 0,
    after: 1_000,
  })
  // An account that nobody knows any more is named by its id.
  expect(custodyVoucherView('back', inputs)).toMatchObject({
    kind: 'return',
    account: 'gone',
    before: 300,
    after: 100,
  })
  // An expense id gets no voucher even though the expense moved this custody, because the id is
  // looked up among the transfers.
  for (const id of ['elsewhere', 'a', 'missing']) expect(custodyVoucherView(id, inputs)).toBeNull()
})

it('lists every move to a day, and what was spent on each project', () => {
  const whole = custodyStatementView('1', inputs)
  expect(whole?.lines.map(({ label, project, balance }) => [label, project, balance])).toEqual([
    ['تغذية العهدة', undefined, 1_000],
    ['صرف من العهدة', undefined, 700],
    ['صرف من العهدة', 'فيلا السراج', 300],
    ['إرجاع للشركة', undefined, 100],
    ['صرف من العهدة', undefined, -400],
  ])
  // The order follows the amounts and not the dates. The spend on `deleted` keeps its 500 under a
  // general name, apart from the 300 that had no project at all.
  expect(whole?.byProject).toEqual([
    { name: 'مشروع محذوف', amount: 500 },
    { name: 'فيلا السراج', amount: 400 },
    { name: 'بدون مشروع', amount: 300 },
  ])
  // The last day is included: 1,000 fed less the 300 spent on 2 May leaves 700.
  expect(custodyStatementView('1', inputs, { to: '2024-05-02' })).toMatchObject({ balance: 700, spent: 300 })
  expect(custodyStatementView('missing', inputs)).toBeNull()
})

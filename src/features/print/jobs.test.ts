/*
 * Checks the jobs of the project and trade papers against records put into the store: that none is
 * made before the books are there, which title and paper size each one gets, and who may see the
 * cost of goods. The first two tests fill the store directly with replaceData. The last opens a
 * test business, because it has to change who is at work.
 */
import { anOrder } from '@/core/food/testing/fixtures'
import { aTransfer } from '@/core/money/testing/fixtures'
import { aCustody, aProject, aSiteIssue, movesFor } from '@/core/projects/testing/fixtures'
import { mergeSettings } from '@/core/settings/settings'
import { aLease, aWorkOrder } from '@/core/trade/testing/fixtures'
import { replaceData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { printTitle } from './documents'
import { custodyVoucherJob, siteIssueJob } from './projectJobs'
import { resolvePrint } from './resolvePrint'
import { kitchenJob, leaseJob, repairJob } from './tradeJobs'

/**
 * The shop's paper and the station's differ, so that the sizes expected below tell them apart: the
 * repair papers come out at 80mm, the kitchen's at 58mm.
 */
const settings = mergeSettings({
  paper: '80mm',
  bankAccounts: [{ id: 'b1', name: 'مصرف الأمان', last4: '1234' }],
  restaurant: { stations: [{ id: 'main', name: 'الشواية', categoryIds: [], paper: '58mm' }] },
})

// The store outlives a test, so it is emptied after each one.
afterEach(() => replaceData({}))

it('makes nothing of books that are still loading', () => {
  replaceData({ staffCustodies: [aCustody()], leases: [aLease()], workOrders: [aWorkOrder()] })
  // A function, so that the second call reads the store as it is after the next replaceData.
  const jobs = () => [
    custodyVoucherJob('feed', 'printer'),
    siteIssueJob('issue-1', 'printer'),
    kitchenJob(anOrder(), 1, 'main'),
  ]
  expect([...jobs(), leaseJob('lease-1', 'pdf')]).toEqual(Array(4).fill(undefined))
  replaceData({ settings, staffCustodies: [aCustody()] })
  // The settings are there now, but neither the transfers nor the site issues are. The kitchen's
  // job is left out, as its order is handed in rather than looked up.
  expect(jobs().slice(0, 2)).toEqual([undefined, undefined])
})

it('makes each paper from the records of the books', () => {
  // The same issue is stored and turned into stock moves, so that the two agree.
  const issue = aSiteIssue()
  replaceData({
    settings,
    staffCustodies: [aCustody()],
    transfers: [
      aTransfer({ id: 'feed', from: 'bank:b1', to: 'money:custody-1', payoutNumber: 42, series: 'ب' }),
    ],
    expenses: [],
    siteIssues: [issue],
    stockMoves: movesFor(issue),
    projects: [aProject()],
    leases: [aLease()],
    workOrders: [aWorkOrder({ number: '12' })],
  })
  const jobs = [
    custodyVoucherJob('feed', 'printer'),
    siteIssueJob('issue-1', 'printer'),
    leaseJob('lease-1', 'pdf'),
    repairJob('work-order-1', 'receipt', 'printer'),
    repairJob('work-order-1', 'label', 'pdf'),
    kitchenJob(anOrder({ number: '7' }), 1, 'main'),
  ]
  expect(jobs.map((job) => job && [printTitle(job.doc, settings), resolvePrint(job).box.paper])).toEqual([
    ['سند صرف عهدة ب-42 خالد', 'a5'],
    ['إذن صرف مواد رقم 1 فيلا السراج', 'a5'],
    ['ملخص عقد إيجار سالم', 'a4'],
    ['تذكرة صيانة رقم 12 سالم', '80mm'],
    ['ملصق تذكرة صيانة رقم 12 سالم', '80mm'],
    ['ورقة المطبخ طلب 7 الشواية', '58mm'],
  ])
  // The transfer is from 'bank:b1', and the name and last four digits of that account in the
  // settings make this text.
  expect(jobs[0]?.doc).toMatchObject({ sheet: { account: 'مصرف الأمان ··1234' } })
  // Nothing was voided, so there is nothing to call off.
  expect(kitchenJob(anOrder(), 0, 'main')).toBeUndefined()
})

it('writes the cost of goods for a site only where it is asked for by whoever may see it', async () => {
  const issue = aSiteIssue()
  await openTestBusiness({ siteIssues: [issue], stockMoves: movesFor(issue), projects: [aProject()] })
  // Asked afresh each time, since the answer hangs on who is at work at that moment.
  const asked = () => siteIssueJob('issue-1', 'pdf', { withCost: true })?.doc
  expect(siteIssueJob('issue-1', 'pdf')?.doc).not.toHaveProperty('withCost')
  expect(asked()).toHaveProperty('withCost')
  await continueAs('cashier')
  // The cashier still gets the paper, only without the cost.
  expect(asked()).toMatchObject({ kind: 'siteIssue' })
  expect(asked()).not.toHaveProperty('withCost')
})

/*
 * Builds one engineer's record with dates on both sides of May 2024 and checks which figures obey
 * the window and which ignore it. A second member with no name, projects or records shows that
 * missing lists count as zero.
 */
import { anExpense, aTransfer } from '@/core/money/testing/fixtures'
import { aCustody, aDiaryEntry } from '@/core/projects/testing/fixtures'
import { engineerPerformance } from './engineers'

it("measures an engineer's work within the window, and his balance over all time", () => {
  const uid = 'khaled'
  // The first diary entry is both written and edited by him yet counts once; the second counts
  // because he edited it.
  const lists = {
    diary: [
      aDiaryEntry({ createdBy: uid, updatedBy: uid }),
      aDiaryEntry({ createdBy: 'owner', updatedBy: uid, projectId: 'project-2' }),
      aDiaryEntry({ createdBy: uid, date: '2024-06-02' }),
      aDiaryEntry({ createdBy: 'owner', date: '2024-06-09' }),
    ],
    custodies: [aCustody({ holderUid: uid })],
    transfers: [aTransfer({ date: '2024-04-01', from: 'cash', to: 'money:custody-1', amount: 1_000 })],
    expenses: [
      anExpense({ date: '2024-05-07', createdBy: uid, method: 'custody-1', amount: 300 }),
      anExpense({ date: '2024-05-07', createdBy: uid, method: 'cash', amount: 20 }),
      anExpense({ date: '2024-06-01', createdBy: uid, method: 'custody-1', amount: 100 }),
    ],
  }
  const members = [{ uid, name: 'خالد', projects: ['project-1', 'project-2'] }, { uid: 'new' }]
  const [khaled, newcomer] = engineerPerformance(members, lists, { from: '2024-05-01', to: '2024-05-31' })

  // The April feed and the June spend fall outside the window, so `fed` is 0 and `spent` is 300.
  // The balance still takes them in: 1,000 - 300 - 100 = 600. The 20 paid in cash is in
  // `expensesTotal` but not in `spent`.
  expect(khaled).toEqual({
    uid,
    name: 'خالد',
    projects: 2,
    diaryDays: 2,
    lastDiaryOn: '2024-06-02',
    expenses: 2,
    expensesTotal: 320,
    fed: 0,
    spent: 300,
    returned: 0,
    balance: 600,
  })
  expect(newcomer).toMatchObject({ projects: 0, diaryDays: 0, expenses: 0, balance: 0 })
})

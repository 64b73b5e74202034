/*
 * Renders the refund sheet over a test business whose entries, holds and projects are set up
 * first, then either confirms the refund and looks for the new entry in the stored data, or reads
 * what the sheet proposes and says. Amounts are stored in thousandths of what is shown, so 30_000
 * appears as 30. Since the amount is mostly left blank, it is the sheet's own proposal that is
 * tested.
 */
import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aHold, aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import type { MoneyAmount } from '@/core/values/money'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { RefundCreditSheet } from './RefundCreditSheet'

/**
 * By default the balance is exactly the credit, so no discount and no unpaid sale enters the sums.
 * Tests that need either pass owed after the spread, which overrides this one.
 */
const given = (credit: MoneyAmount) => ({
  customerId: 'customer-1',
  credit,
  owed: -credit,
  onClose: jest.fn(),
})

it('takes money of a project fund out of that fund', async () => {
  const project = aProject({ funding: 'client' })
  const { holds, entries } = fundedWith({ amount: 30_000 })
  const settings = { businessType: 'contracting' } as const
  await openTestBusiness({ settings, projects: [project], projectHolds: holds, entries })
  render(<RefundCreditSheet {...given(30_000)} />)
  await fireEventAsync.press(screen.getByText('تأكيد الإعادة'))
  // The refund is stored as a positive entry, the reverse of the negative entries that make up a
  // credit.
  await waitFor(() =>
    expect(getData().entries).toContainEqual(
      expect.objectContaining({ amount: 30_000, projectId: project.id }),
    ),
  )
})

it('asks from which fund the money comes where he has several', async () => {
  const projects = [
    aProject({ id: 'villa', name: 'الفيلا', funding: 'client' }),
    aProject({ id: 'school', name: 'المدرسة', funding: 'client' }),
  ]
  const { holds, entries } = fundedWith(
    { projectId: 'villa', amount: 30_000 },
    { projectId: 'school', amount: 20_000 },
  )
  const settings = { businessType: 'contracting' } as const
  await openTestBusiness({ settings, projects, projectHolds: holds, entries })
  render(<RefundCreditSheet {...given(50_000)} />)
  // The picker is rendered only when the credit has more than one part, so this press also proves
  // that both funds were found.
  await fireEventAsync.press(screen.getByLabelText(/^من أي رصيد/))
  await fireEventAsync.press(await screen.findByText('عهدة الفيلا'))
  await fireEventAsync.press(screen.getByText('تأكيد الإعادة'))
  // The credit is 50_000 in all, but a blank amount takes only what is free in the chosen fund,
  // hence 30_000.
  await waitFor(() =>
    expect(getData().entries).toContainEqual(expect.objectContaining({ amount: 30_000, projectId: 'villa' })),
  )
})

/**
 * Tied by entryId to the entry with the id 'credit' below. While the project runs, 30_000 - 20_000
 * leaves 10 to propose; once it is done, all 30 are free.
 */
const advance = aHold({ kind: 'advance', amount: 20_000, entryId: 'credit' })
const fund = fundedWith({ amount: 30_000 })

it.each([
  { kept: 'the advance of a running project', projects: [aProject()], free: '10' },
  { kept: 'nothing of a finished one', projects: [aProject({ status: 'done' })], free: '30' },
])('leaves $kept out of what it proposes', async ({ projects, free }) => {
  const entries = [aPartyEntry({ id: 'credit', amount: -30_000 })]
  await openTestBusiness({ projects, projectHolds: [advance], entries })
  render(<RefundCreditSheet {...given(30_000)} />)
  expect(screen.getByPlaceholderText(free)).toBeOnTheScreen()
})

it('leaves what is spent of a fund out of what it proposes', async () => {
  const projects = [aProject({ funding: 'client' })]
  // 30_000 in the fund less 12_000 spent leaves the 18 that is expected as the placeholder.
  const expenses = [anExpense({ projectId: 'project-1', amount: 12_000 })]
  await openTestBusiness({ projects, expenses, projectHolds: fund.holds, entries: fund.entries })
  render(<RefundCreditSheet {...given(30_000)} />)
  expect(screen.getByPlaceholderText('18')).toBeOnTheScreen()
})

it('tells the sum that his page tells, and what of it is a discount', async () => {
  await openTestBusiness({ entries: [aPartyEntry({ amount: -15_000 })] })
  // Owed plus credit is -20_000 + 15_000 = -5_000: a discount of 5, which is named in the hint but
  // kept out of the proposed 15.
  render(<RefundCreditSheet {...given(15_000)} owed={-20_000} />)
  expect(screen.getByText(/^له عندك 20 .*منها خصم 5 /)).toBeOnTheScreen()
  expect(screen.getByPlaceholderText('15')).toBeOnTheScreen()
})

// The second pattern also fails if the sentence that nothing is left to him comes before the
// discount, as the two would contradict each other.
it.each([
  { who: 'owes nothing else', owed: -500_000, typed: '', says: /رصيده 0.*\. لا يبقى له شيء عندك\.$/ },
  {
    who: 'was given a discount beyond his debt',
    owed: -510_000,
    typed: '',
    says: /رصيده 0((?!لا يبقى).)*ويبقى له خصم قدره 10 /,
  },
  { who: 'has an open sale', owed: -400_000, typed: '', says: /شيء عندك\. ويبقى عليه 100 .*من فواتيره\.$/ },
  { who: 'keeps a part of it', owed: -400_000, typed: '450', says: /رصيده 50 .*\. ويبقى عليه 100 .*\.$/ },
])('says where his account stands afterwards if he $who', async ({ owed, typed, says }) => {
  await openTestBusiness({ entries: [aPartyEntry({ amount: -500_000 })] })
  render(<RefundCreditSheet {...given(500_000)} owed={owed} />)
  // An empty text keeps the proposal of the full 500, while '450' leaves 50 of the credit
  // standing.
  await fireEventAsync.changeText(screen.getByLabelText(/^المبلغ المُعاد/), typed)
  expect(screen.getByText(says)).toBeOnTheScreen()
})

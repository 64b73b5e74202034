import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aHold, aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import type { MoneyAmount } from '@/core/values/money'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { RefundCreditSheet } from './RefundCreditSheet'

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
  await fireEventAsync.press(screen.getByLabelText(/^من أي رصيد/))
  await fireEventAsync.press(await screen.findByText('عهدة الفيلا'))
  await fireEventAsync.press(screen.getByText('تأكيد الإعادة'))
  await waitFor(() =>
    expect(getData().entries).toContainEqual(expect.objectContaining({ amount: 30_000, projectId: 'villa' })),
  )
})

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
  const expenses = [anExpense({ projectId: 'project-1', amount: 12_000 })]
  await openTestBusiness({ projects, expenses, projectHolds: fund.holds, entries: fund.entries })
  render(<RefundCreditSheet {...given(30_000)} />)
  expect(screen.getByPlaceholderText('18')).toBeOnTheScreen()
})

it.each([
  { standing: 'owes on balance', owed: 100_000, says: /لا يبقى له شيء عندك\. ويصير عليه .*150/ },
  { standing: 'owes nothing else', owed: -50_000, says: /لا يبقى له شيء عندك\.$/ },
])('says what he owes afterwards where he $standing', async ({ owed, says }) => {
  await openTestBusiness({ entries: [aPartyEntry({ amount: -50_000 })] })
  render(<RefundCreditSheet {...given(50_000)} owed={owed} />)
  expect(screen.getByText(says)).toBeOnTheScreen()
})

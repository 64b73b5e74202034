import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aHold, aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { RefundCreditSheet } from './RefundCreditSheet'

it('takes money of a project fund out of that fund', async () => {
  const project = aProject({ funding: 'client' })
  const { holds, entries } = fundedWith({ amount: 30_000 })
  const settings = { businessType: 'contracting' } as const
  await openTestBusiness({ settings, projects: [project], projectHolds: holds, entries })
  render(<RefundCreditSheet customerId={project.customerId ?? ''} credit={30_000} onClose={jest.fn()} />)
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
  render(<RefundCreditSheet customerId="customer-1" credit={50_000} onClose={jest.fn()} />)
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
  render(<RefundCreditSheet customerId="customer-1" credit={30_000} onClose={jest.fn()} />)
  expect(screen.getByPlaceholderText(free)).toBeOnTheScreen()
})

it('leaves what is spent of a fund out of what it proposes', async () => {
  const projects = [aProject({ funding: 'client' })]
  const expenses = [anExpense({ projectId: 'project-1', amount: 12_000 })]
  await openTestBusiness({ projects, expenses, projectHolds: fund.holds, entries: fund.entries })
  render(<RefundCreditSheet customerId="customer-1" credit={30_000} onClose={jest.fn()} />)
  expect(screen.getByPlaceholderText('18')).toBeOnTheScreen()
})

import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { aProject, fundedWith } from '@/core/projects/testing/fixtures'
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

/*
 * Renders the project list over a test business and checks that a client-funded project's value
 * stays out of the contracts total.
 */
import { render, screen } from '@testing-library/react-native'

import { aProject } from '@/core/projects/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Projects } from './Projects'

it('counts no estimate of a client-funded project among the contracts', async () => {
  const contract = aProject({ contractValue: 150_000 })
  // Were it counted, the tile would add up to 220_000 and the card alone would match 150.
  const funded = aProject({ id: 'project-2', contractValue: 70_000, funding: 'client' })
  await openTestBusiness({ settings: { businessType: 'contracting' }, projects: [contract, funded] })
  render(<Projects />)
  // In the tile, and on the project's own card.
  expect(await screen.findAllByText(/150/)).toHaveLength(2)
})

/*
 * Checks the line under a project's name: money in his favour is named and coloured, and a debt is
 * left to the amount beside it.
 */
import { render, screen } from '@testing-library/react-native'

import { aProject } from '@/core/projects/testing/fixtures'
import { withDues } from '@/core/sales/dues'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { light } from '@/ui/theme/tokens'
import { ProjectsSection } from './ProjectsSection'

it.each([
  { type: 'return', says: 'رصيد له · مستند واحد', color: light.paid },
  { type: 'sale', says: 'مستند واحد', color: light.muted },
] as const)('says of a project with one $type "$says" in its colour', async ({ type, says, color }) => {
  const project = aProject()
  await openTestBusiness({ projects: [project] })
  // A single document without payments, so its type alone decides which way the balance goes. No
  // fund is set up, as its words would take the place of the balance's.
  const rows = withDues(deriveAll([anInvoice({ type, projectId: project.id })], []))
  render(<ProjectsSection customerId="customer-1" rows={rows} spent={[]} />)
  expect(screen.getByText(says)).toHaveStyle({ color })
})

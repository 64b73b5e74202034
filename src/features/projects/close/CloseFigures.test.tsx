/*
 * Renders the closing figures with amounts below zero and checks that their labels say so.
 */
import { renderAsync, screen } from '@testing-library/react-native'

import { sumOfProjects } from '@/core/projects/close/periodClose'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { CloseFigures } from './CloseFigures'

it('tells money handed back, and material that returned, from what came in and was spent', async () => {
  await openTestBusiness()
  // Received less returned is 0 - 30,000,000, so the first line is negative, as is the spending.
  const figures = { ...sumOfProjects([]), received: 0, returned: 30_000_000, spent: -227_000 }
  await renderAsync(<CloseFigures figures={figures} />)
  expect(screen.getByText(/مُرجَع$/)).toBeTruthy()
  expect(screen.getByText(/خصم$/)).toBeTruthy()
})

/*
 * Opens a business with a dotted day-first format and checks that the opening date 2026-10-26
 * appears on the screen as 26.10.2026.
 */
import { renderAsync, screen } from '@testing-library/react-native'

import { openTestBusiness } from '@/store/testing/testBusiness'
import { MigrateScreen } from './MigrateScreen'

it('writes the day on which the books begin as the business does', async () => {
  await openTestBusiness({
    settings: { dateFormat: 'dmy-dot', opening: { date: '2026-10-26', cash: 0, bank: 0 } },
  })
  await renderAsync(<MigrateScreen />)
  expect(screen.getByText(/26\.10\.2026/)).toBeOnTheScreen()
})

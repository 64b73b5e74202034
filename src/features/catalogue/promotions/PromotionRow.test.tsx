/*
 * Renders the row of a promotion for May and checks which days it tells, with and without a stop.
 */
import { renderAsync, screen } from '@testing-library/react-native'

import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { PromotionRow } from './PromotionRow'

// Stopped on 10 May, the period ends there instead of on the 31st. Stopped on 20 April, before it
// began, no period is told.
it.each([
  { stoppedAt: undefined, told: /01\/05\/2024.* إلى .*31\/05\/2024/ },
  { stoppedAt: '2024-05-10', told: /01\/05\/2024.* إلى .*10\/05\/2024/ },
  { stoppedAt: '2024-04-20', told: /· أُوقف .*20\/04\/2024.* قبل أن يبدأ$/ },
])('tells the days of a promotion for May that was stopped at $stoppedAt', async ({ stoppedAt, told }) => {
  await openTestBusiness()
  const actions = { record: {}, stop: undefined }
  await renderAsync(
    <PromotionRow promotion={aPromotion({ stoppedAt })} actions={actions} onPress={() => {}} />,
  )
  expect(screen.getByText(told)).toBeOnTheScreen()
})

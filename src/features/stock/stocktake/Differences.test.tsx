/*
 * Checks that the list of differences names the colleague whose shift is still open.
 */
import { render, screen } from '@testing-library/react-native'

import { aShift } from '@/core/money/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { NO_COUNTS, withCount } from './counts'
import { Differences } from './Differences'

it('warns that a shortage may be what another till has sold without a line', async () => {
  const sugar = aProduct({ name: 'سكر', stock: 56 })
  await openTestBusiness({
    catalog: [sugar],
    shifts: [
      aShift({ openedByName: 'خالد' }),
      aShift({ id: 'closed', closedAt: '2030-01-01T00:00:00.000Z' }),
    ],
  })
  // Counting 53 where the books have 56 makes a shortage of 3. Without some difference the heading
  // is not drawn, and the warning inside it would be missing too.
  const counts = withCount(NO_COUNTS, sugar, '53', [])
  render(<Differences tracked={[sugar]} counts={counts} onBack={jest.fn()} onSaved={jest.fn()} />)
  expect(screen.getByText(/^وردية خالد مفتوحة/)).toBeTruthy()
})

/*
 * Checks that a count is saved under the day on which its sheet was opened. The clock stands a day
 * back for the first render, where the sheet takes its date, and is real again before the typing
 * and saving. Yesterday's load gives the sheet its one row and the record that must receive the
 * count.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay } from '@/core/values/days'
import { vanLoadId } from '@/core/wholesale/vanLoads'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { CountSheet } from './CountSheet'

const ALI = { uid: 'ali', name: 'علي' }

it('writes a count that went on past midnight under the day on which it began', async () => {
  const now = Date.now()
  const yesterday = isoDay(now - DAY_MS)
  const id = vanLoadId(ALI.uid, yesterday)
  await openTestBusiness({
    catalog: [aProduct({ id: 'rice', name: 'أرز' })],
    vanLoads: [{ id, repUid: ALI.uid, date: yesterday, load: { rice: 10 } }],
  })
  const clock = jest.spyOn(Date, 'now').mockReturnValue(now - DAY_MS)
  await renderAsync(<CountSheet rep={ALI} back={undefined} onClose={jest.fn()} />)
  clock.mockRestore()

  // Typed as an Arabic digit, it must be stored as the number 7.
  await fireEventAsync.changeText(screen.getByLabelText('أرز'), '٧')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ الجرد' }))
  await waitFor(() => expect(getData().vanLoads).toMatchObject([{ id, back: { rice: 7 } }]))
})

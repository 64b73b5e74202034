/*
 * Walks the path from an unknown name to his payment sheet, through the offer to add him.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Collect } from './Collect'

it('takes the first money of somebody whom nobody has written down yet', async () => {
  await openTestBusiness()
  await renderAsync(<Collect />)
  // The text has a space at both ends, while the button, the sheet's title and the stored record
  // are expected without them.
  await fireEventAsync.changeText(screen.getByLabelText('ابحث بالاسم أو الرقم'), ' مريم العبيدي ')
  await fireEventAsync.press(await screen.findByText('أضف «مريم العبيدي»'))
  expect(await screen.findByText('تسجيل دفعة · مريم العبيدي')).toBeOnTheScreen()
  expect(getData().customers).toMatchObject([{ name: 'مريم العبيدي' }])
})

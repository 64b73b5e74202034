/*
 * Checks the two overlays that answer to the shop state. Each test publishes a state directly, as
 * the store would, and looks at what the user is then shown: the open alerts for a removal, the
 * rows of the sheet for a choice.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'

import { openAlerts } from '@/platform/device/alerts'
import { AuthProvider } from '@/store/session/session'
import { getShopState, publishShopState } from '@/store/state/shopState'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { BusinessChooser } from './BusinessChooser'
import { RemovedNotice } from './RemovedNotice'

it('tells of one removal at a time, and of a later one again', async () => {
  render(<RemovedNotice />)
  await act(async () => {})
  const remove = (name: string) => act(() => publishShopState({ removedFrom: name }))
  const dismiss = () => act(() => openAlerts()[0]?.answer())

  remove('محل النور')
  // Arrives while the first alert is still open, and must not put a second one over it.
  remove('مقهى البحر')
  expect(openAlerts()).toMatchObject([{ message: expect.stringContaining('«محل النور»') }])
  dismiss()
  // Closing has cleared removedFrom, so this name is a change again and the effect runs once more.
  remove('مقهى البحر')
  expect(openAlerts()).toMatchObject([{ message: expect.stringContaining('«مقهى البحر»') }])
  dismiss()
})

it('asks which business to open only while two of the choice are still his, and opens the one he taps', async () => {
  const { shop } = await openTestBusiness()
  const { uid } = await continueAs('cashier')
  render(
    <GestureHandlerRootView>
      <AuthProvider>
        <BusinessChooser />
      </AuthProvider>
    </GestureHandlerRootView>,
  )
  await act(writesAnswered)

  // Only one of the two uids belongs to a shop he still has, so there is nothing to choose
  // between.
  act(() => publishShopState({ ownHidden: false, choice: [shop, 'left-long-ago'] }))
  expect(screen.queryByText('أي نشاط تريد فتحه؟')).toBeNull()

  // The cashier's own business and the one he works in are both known, which opens the sheet.
  act(() => publishShopState({ choice: [uid, shop] }))
  fireEvent.press(screen.getByText('نشاطك'))
  await act(writesAnswered)
  // The tap must also end the choice; otherwise the sheet would stay open over the business just
  // opened.
  expect(getShopState()).toMatchObject({ activeShopUid: uid, choice: undefined })
  screen.unmount()
})

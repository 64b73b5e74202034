/*
 * Walks one member through the whole switcher: a cashier opens his own business, returns to his
 * employer, then leaves the employer. Each step goes through the rendered sheet and is checked
 * against the shop state, so the steps depend on one another and on their order.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native'

import { openAlerts } from '@/platform/device/alerts'
import { AuthProvider } from '@/store/session/session'
import { liftCover } from '@/store/session/switchCover'
import { getShopState } from '@/store/state/shopState'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { ShopSwitcher } from './ShopSwitcher'

afterEach(() => act(liftCover))

it('lets a member start his own business, go back to work, and leave it without being told that he was removed', async () => {
  const { shop } = await openTestBusiness()
  const member = await continueAs('cashier', { shopName: 'محل النور' })
  const onClose = jest.fn()
  render(<ShopSwitcher visible onClose={onClose} />, { wrapper: AuthProvider })

  fireEvent.press(await screen.findByText('ابدأ نشاطك الخاص'))
  await screen.findByText('أنشطتك')
  // His own business carries his user uid, which is what `startOwn` chooses.
  expect(getShopState().activeShopUid).toBe(member.uid)

  fireEvent.press(screen.getByText('محل النور'))
  await act(writesAnswered)
  expect(getShopState().activeShopUid).toBe(shop)

  expect(screen.getAllByLabelText(/^اخرج من/)).toHaveLength(1)
  fireEvent.press(screen.getByLabelText('اخرج من محل النور'))
  const [question] = openAlerts()
  await act(async () => question?.answer(question.buttons.find(({ text }) => text === 'اخرج')))
  // The sheet stays visible because the mock changes nothing, so calls add up over the three
  // steps; the first comes from `startOwn`.
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(3))
  await act(writesAnswered)

  const { activeShopUid, memberships, removedFrom } = getShopState()
  // `toEqual` ignores undefined properties, so `removedFrom` has to be undefined here: leaving is
  // not recorded as a removal.
  expect({ activeShopUid, memberships, removedFrom }).toEqual({ activeShopUid: member.uid, memberships: [] })
  expect(screen.getByText('الحساب والنشاط')).toBeTruthy()
})

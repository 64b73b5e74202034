/*
 * Renders the banner for a business whose paper is A4 and whose A4 pad is switched on with a scan.
 * One test presses the switch and reads the stored settings back; the other renders as a cashier
 * and changes the paper given.
 */
import { fireEvent, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { PadBanner } from './PadBanner'

const stationery = { a4: { enabled: true, imageAssetId: 'scan', tableRules: false }, a5: { enabled: true } }
const NOTICE = /لن تُطبع الترويسة والشعار/

beforeEach(() => openTestBusiness({ settings: { paper: 'a4', stationery } }))

it('warns where this phone prints onto a pad, which can be switched off there', async () => {
  await renderAsync(<PadBanner />)
  expect(screen.getByText(NOTICE)).toBeTruthy()
  fireEvent.press(screen.getByText('إيقاف'))
  await waitFor(() => expect(screen.queryByText(NOTICE)).toBeNull())
  // Comparing with the whole earlier pad shows that only enabled changed: the image and tableRules
  // must outlive a switch-off.
  expect(getData().settings?.stationery?.a4).toMatchObject({ ...stationery.a4, enabled: false })
})

it('is silent on other paper, and leaves the switch to whoever manages the settings', async () => {
  await continueAs('cashier')
  const { rerenderAsync } = await renderAsync(<PadBanner paper="a5" />)
  expect(screen.queryByText(NOTICE)).toBeNull()
  await rerenderAsync(<PadBanner paper="a4" />)
  expect(screen.getByText('يمكن لمن يدير الإعدادات إيقافها.')).toBeTruthy()
  expect(screen.queryByText('إيقاف')).toBeNull()
})

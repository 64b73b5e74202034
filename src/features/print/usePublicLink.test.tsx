/*
 * Tests the public link hook against mocked link and share services, while the questions and
 * notices go through the real alerts module. The service's first answer is a promise each test
 * settles itself, so it can arrive after the user has shared or revoked. The tests start an act on
 * the hook, confirm its question, and then read the link or the open alerts.
 */
import { act, renderHook } from '@testing-library/react-native'

import { LedgerRefusal } from '@/core/values/refusal'
import { openAlerts } from '@/platform/device/alerts'
import * as share from '@/platform/device/share'
import * as links from '@/store/webService/links'
import { type LinkedDocument, usePublicLink } from './usePublicLink'

jest.mock('@/store/webService/links')
jest.mock('@/platform/device/share')

const LINK: links.PublicLink = {
  token: 'token',
  url: 'https://example.com/d/?t=token',
  kind: 'invoice',
  docId: 'sale',
  createdAt: '',
  views: 0,
}

/** The service's answer to the first question, whenever the test gives it. */
let answerLookup: (link: links.PublicLink | undefined) => void

beforeEach(() => {
  // Open alerts outlive a test, so each one left over is answered without a button until none
  // remains. Otherwise confirm could answer a question from the test before.
  while (openAlerts()[0]) openAlerts()[0]?.answer()
  jest.mocked(links.knownPublicLink).mockReturnValue(undefined)
  // The reset also drops recorded calls, which the last test needs to say that no link was asked
  // for.
  jest.mocked(links.publicLinkFor).mockReset().mockResolvedValue(LINK)
  jest.mocked(links.revokePublicLink).mockResolvedValue()
  jest.mocked(share.shareText).mockResolvedValue('shared')
  // The promise stays pending until answerLookup is called, which keeps the hook in the state
  // before the service has answered.
  jest.mocked(links.fetchPublicLink).mockReturnValue(
    new Promise((resolve) => {
      answerLookup = resolve
    }),
  )
})

const show = (document: Partial<LinkedDocument> = {}) =>
  renderHook(() => usePublicLink({ kind: 'invoice', docId: 'sale', ...document })).result

/** The last button of a question is the one that goes on. */
const confirm = () =>
  act(async () => {
    // With no question open nothing happens here, and the test fails at its expectation instead.
    const [alert] = openAlerts()
    alert?.answer(alert.buttons.at(-1))
  })

const answer = (link: links.PublicLink | undefined) => act(async () => answerLookup(link))

it('keeps a link that was shared while the service still looked for one', async () => {
  const shown = show()
  act(() => shown.current.share('فاتورة'))
  await confirm()
  // The device still remembers no link here, so only the act counted by keep stops this late
  // answer from clearing the shared one.
  await answer(undefined)
  expect(shown.current.link).toEqual(LINK)
})

it('does not bring a revoked link back with an answer from before', async () => {
  // The mock goes on returning the link after the revocation, so a late answer that was accepted
  // would put it back.
  jest.mocked(links.knownPublicLink).mockReturnValue(LINK)
  const shown = show()
  act(() => shown.current.revoke())
  await confirm()
  await answer(LINK)
  expect(shown.current.link).toBeUndefined()
})

it('sends no link to a receipt that could not be numbered, and says why', async () => {
  const shown = show({
    beforeShare: async () => {
      throw new LedgerRefusal('الدفاتر مقفلة.')
    },
  })
  act(() => shown.current.share('إيصال'))
  await confirm()
  // The array must match in length too: the refusal is the one alert left, with no second notice
  // about the link.
  expect(openAlerts()).toMatchObject([{ title: 'تعذّر ترقيم الإيصال', message: 'الدفاتر مقفلة.' }])
  expect(links.publicLinkFor).not.toHaveBeenCalled()
})

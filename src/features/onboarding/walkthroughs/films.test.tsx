/*
 * Runs the walkthrough hooks against a test service and a freshly opened cafe business. A
 * catalogue is written as a service document, fetched by a forced refresh, and then read through
 * the rendered hooks. The list test comes first because it expects no films yet, and neither the
 * fetched list nor its stored text is cleared between tests. The offer tests each start from a
 * published catalogue and cleared marks.
 */
import { act, renderHook } from '@testing-library/react-native'

import { anInvoice } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { kv } from '@/platform/device/kv'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { toWalkthroughCatalog } from './catalogue'
import {
  markWalkthroughOfferDue,
  markWalkthroughSeen,
  refreshWalkthroughCatalog,
  useWalkthrough,
  useWalkthroughList,
  useWalkthroughOffer,
} from './films'

/**
 * A 'done' left under the offer key would make `markWalkthroughOfferDue` return at once, so the
 * marks go before each opening.
 */
const KEYS = ['walkthrough.offer', 'walkthrough.cafe.seen', 'walkthrough.gym.seen']

const publish = async (catalogue: object) => {
  await privilegedDb.transact((documents) => documents.set('service/films', { ...catalogue }))
  // Forced, because an answer less than six hours old would otherwise stop the request and the new
  // document would go unread.
  await act(() => refreshWalkthroughCatalog(true))
}

async function openCafe() {
  for (const key of KEYS) kv.remove(key)
  await openTestBusiness({ settings: { businessType: 'cafe' } })
}

/**
 * Hands back the result holder, not its value: `current` has to be read again after each `act` to
 * see the new offer.
 */
const offered = () => renderHook(useWalkthroughOffer).result

it('shows no film until the service names one, and keeps what it named', async () => {
  await openCafe()
  const { result } = renderHook(() => useWalkthroughList())
  await act(() => refreshWalkthroughCatalog())
  expect(result.current).toEqual([])

  await publish(toWalkthroughCatalog())
  expect(result.current[0]?.id).toBe('cafe')
  expect(result.current).toHaveLength(20)
  const kept = kv.get('walkthrough.catalog')

  // A catalogue of schema 2 is not taken, so both the list in memory and the stored text stay as
  // they were. The same empty list under schema 1, below, is taken and clears the films.
  await publish({ schema: 2, videos: [] })
  expect(result.current).toHaveLength(20)
  expect(kv.get('walkthrough.catalog')).toBe(kept)

  await publish({ schema: 1, videos: [] })
  expect(result.current).toEqual([])
})

describe('the offer', () => {
  beforeEach(async () => {
    await openCafe()
    await publish(toWalkthroughCatalog())
  })

  it("is the trade's own film, from the setup until it is put off for good", () => {
    const offer = offered()
    expect(offer.current.video).toBeNull()
    act(markWalkthroughOfferDue)
    expect(offer.current.video?.id).toBe('cafe')

    act(() => offer.current.later())
    act(markWalkthroughOfferDue)
    expect(offer.current.video).toBeNull()
  })

  it('ends with any film that was watched', () => {
    const offer = offered()
    act(markWalkthroughOfferDue)
    act(() => markWalkthroughSeen('gym'))
    expect(offer.current.video).toBeNull()
    // The cafe film itself is still unseen, so it was the 'done' mark that ended the offer, not
    // the film's own flag.
    expect(renderHook(useWalkthrough).result.current).toMatchObject({ video: { id: 'cafe' }, seen: false })
  })

  it('is not made to a business that has been at work for two weeks', async () => {
    act(markWalkthroughOfferDue)
    // The mark is still 'due' here. An invoice dated 15 days back, one day past the two weeks, is
    // what withholds the film.
    await act(() => seed({ invoices: [anInvoice({ date: addDays(isoDay(), -15) })] }))
    expect(offered().current.video).toBeNull()
  })
})

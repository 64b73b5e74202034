/*
 * Checks the tours from their texts to the place of the card. Pure functions are called directly,
 * while the hooks over tourState are rendered, with changes wrapped in act so that the new value
 * can be read. The request and the registered pages live in module variables that outlast a single
 * test, so these tests also end or take back what they began.
 */
import { act, renderHook } from '@testing-library/react-native'

import { WORDS } from '@/core/trade/words'
import { kv } from '@/platform/device/kv'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { anchorTarget, cardPlace, spotOf } from './coachMark'
import { tourStepIn } from './texts/coreTours'
import { createTourLock, tourMayStart } from './tourLock'
import {
  armHomeTour,
  dropTourRequest,
  homeTourDue,
  markHomeTourSeen,
  markTourSeen,
  registerScreenTour,
  requestTour,
  resetTours,
  tourSeen,
  useHomeTourDue,
  useScreenTour,
  useTourDue,
} from './tourState'
import { TOUR_IDS, TOURS, tourSteps } from './tours'

it('every text reads whole in the words of each trade', () => {
  const texts = TOUR_IDS.flatMap((id) => tourSteps(id, 'native')).flatMap((step) =>
    Object.values(WORDS).flatMap((words) => {
      const { title, body } = tourStepIn(step, words)
      return [title, body]
    }),
  )
  // Catches a placeholder left unfilled, a missing word that was written as "undefined", and blank
  // text.
  expect(texts.filter((text) => /[{}]|undefined/.test(text) || text.trim() === '')).toEqual([])
})

it('leaves out what is shown on another platform alone', () => {
  // Only the first step is for the web. From the fourth on, the index finds nothing, so those
  // steps stay unrestricted like the third.
  const steps = TOURS.labour.steps.map((step, at) => ({ ...step, only: ['web', 'native', undefined][at] }))
  jest.replaceProperty(TOURS.labour, 'steps', steps)
  expect(tourSteps('labour', 'native').map(({ anchor }) => anchor)).toEqual([
    'labour.sheet',
    'labour.new',
    'labour.week',
  ])
  jest.restoreAllMocks()
})

describe('when a tour runs', () => {
  // With the replay flag set, unseen tours would be due without a request.
  beforeEach(() => kv.remove('tours.replay'))

  it('is when it is asked for, seen or not, until it ends', async () => {
    await openTestBusiness({ settings: { businessType: 'retail' } })
    const { result } = renderHook(() => useTourDue('customers'))
    const projects = renderHook(() => useTourDue('projects'))
    const due = () => result.current.due
    expect(due()).toBe(false)

    act(() => markTourSeen('customers'))
    act(() => requestTour('customers'))
    expect(due()).toBe(true)
    // Dropping a request for another tour leaves this one standing.
    act(() => dropTourRequest('invoices'))
    expect(due()).toBe(true)
    act(() => result.current.done())
    expect(due()).toBe(false)

    // No request is left here, so the tour is due through the replay flag and its cleared seen
    // mark.
    act(resetTours)
    expect([due(), tourSeen('customers'), homeTourDue()]).toEqual([true, false, true])
    // That section is off in a shop.
    expect(projects.result.current.due).toBe(false)
    act(() => result.current.done())
    expect(due()).toBe(false)
  })

  it('is once on the home of whoever is new to this phone, which may be open before the setup has ended', () => {
    const { result } = renderHook(useHomeTourDue)
    expect(result.current).toBe(false)
    act(armHomeTour)
    expect(result.current).toBe(true)
    act(markHomeTourSeen)
    // The key already says "seen", so arming again returns before it makes a request.
    act(armHomeTour)
    expect(result.current).toBe(false)
  })
})

it('a page keeps the tour that it registered last', async () => {
  await openTestBusiness({ settings: { businessType: 'retail' } })
  const [first, second] = [registerScreenTour('page', 'staff'), registerScreenTour('page', 'customers')]
  const { result } = renderHook(() => useScreenTour('page'))
  // The page now carries "customers", so taking back "staff" finds another id and removes nothing.
  act(first)
  expect(result.current).toBe('customers')
  act(second)
  expect(result.current).toBeUndefined()
})

it('only one tour holds the lock, and only its holder frees it', () => {
  const lock = createTourLock<string>()
  // Claiming again is harmless for the holder, which lets a tour retry with its own symbol.
  expect([lock.claim('a'), lock.claim('a'), lock.claim('b')]).toEqual([true, true, false])
  lock.release('b')
  expect(lock.holder()).toBe('a')
  lock.release('a')
  expect(lock.claim('b')).toBe(true)
})

it.each([
  { so: 'nothing is in its way', change: {}, starts: true },
  { so: 'it holds the lock itself', change: { holder: 'self' }, starts: true },
  { so: 'another holds the lock', change: { holder: 'other' }, starts: false },
  { so: 'a sheet is open', change: { overlayOpen: true }, starts: false },
  { so: 'its page is behind another', change: { focused: false }, starts: false },
])('a due tour starts: $starts, as $so', ({ change, starts }) => {
  const start = { due: true, focused: true, overlayOpen: false, holder: undefined, self: 'self' }
  expect(tourMayStart({ ...start, ...change })).toBe(starts)
})

describe('a coach mark', () => {
  const box = { x: 16, y: 300, w: 300, h: 2_000 }

  it('lights what is in view of a long list, and nothing that begins at the foot', () => {
    const target = anchorTarget(box, 800)
    // From 300 to the foot of 800 there are 500 points, less 24 of room: 476, not the full 2000.
    expect(target?.h).toBe(476)
    // The margin of 8 goes on each side, so width and height grow by 16 and the radius goes from
    // 18 to 26.
    expect(target && spotOf(target)).toEqual({ x: 8, y: 292, w: 316, h: 492, r: 26 })
    // 700 lies past 800 - 120 = 680, the lowest place where an anchor may begin.
    expect(anchorTarget({ ...box, y: 700 }, 800)).toBeUndefined()
    expect(anchorTarget({ ...box, y: -1 }, 800)).toBeUndefined()
  })

  // Without a spot the top is 800 * 0.35 = 280. The spot at 100 has 586 below and 31 above, so the
  // card goes 14 under its end at 150. The last two leave at most 116 and 111, short of 190, so
  // the card covers the spot at the edge farther from its middle: 370 is above 400, 430 below.
  it.each([
    { spot: undefined, place: { top: 280 } },
    { spot: { y: 100, h: 50 }, place: { top: 164 } },
    { spot: { y: 600, h: 50 }, place: { bottom: 214 } },
    { spot: { y: 120, h: 500 }, place: { bottom: 50 } },
    { spot: { y: 180, h: 500 }, place: { top: 55 } },
  ])('has its card at $place beside $spot', ({ spot, place }) => {
    const rect = spot && { x: 0, w: 300, ...spot }
    expect(cardPlace(rect, { height: 800, topMargin: 55, bottomMargin: 50 })).toEqual(place)
  })
})

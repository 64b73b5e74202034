/*
 * Puts the sync model under fake time: an event goes into the journal or the progress store, the
 * clock moves, and the phase, label, badge or rows from `useSyncView` are checked. The model and
 * its held phase live in module state and carry over between tests. Hence the order: new user and
 * shop, contact restored, model at rest, then as a rule the event.
 */
import { act, renderHook } from '@testing-library/react-native'

import {
  beginFirstLoad,
  contactScope,
  finishFirstLoad,
  firstLoadArrived,
  noteContact,
} from '@/store/sync/progress'
import { noteWrite, resumePending, syncJournal } from '@/store/writes/journal'
import { DEFAULT_NOTE } from '@/store/writes/notes'
import {
  loadPercent,
  offersSyncNow,
  pendingFact,
  syncBadge,
  syncPillLabel,
  syncWords,
  waitingRows,
} from './syncSigns'
import { syncNow, useSyncView } from './syncView'

const CLOSED_THROUGH = '2024-04-30'

const unfinished = { id: 'w1', at: 1, note: DEFAULT_NOTE, code: 'unfinished' } as const

const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))

let users = 0

/** The phase on screen outlives its readers, so each test first lets it come to rest. */
async function watchAtRest(isDemo = false) {
  const watched = renderHook(() => useSyncView(CLOSED_THROUGH, isDemo))
  await pass(5_000)
  return watched
}

beforeAll(() => jest.useFakeTimers())

afterAll(() => jest.useRealTimers())

// The number grows so that no test meets the writes of an earlier one: a refusal left over would
// show as `failed` where `saved` is expected.
beforeEach(() => {
  resumePending(`user-${++users}`)
  contactScope(`shop-${users}`)
  noteContact(true)
})

it('tells of a lost line only once it has stayed lost, and stops its timers with its last reader', async () => {
  const { result, unmount } = await watchAtRest()
  act(() => noteContact(false))
  // The loss is held back for about twelve seconds, while `connection` tells of it at once. The
  // 200 ms that follow also cover the margin added to the wake timer.
  await pass(11_900)
  expect(result.current).toMatchObject({ phase: 'saved', connection: 'unreachable' })
  await pass(200)
  expect(result.current.phase).toBe('offline')

  // The label counts to the model's `now`, which last moved at the refresh 180 seconds after
  // mounting. The line was lost at 5 seconds, so 175 have passed: two full minutes, though the
  // clock is past three.
  await pass(180_000)
  expect(syncPillLabel(result.current)).toBe('المزامنة: غير متصل. آخر مزامنة: منذ دقيقتين. عرض التفاصيل')
  unmount()
  await pass(0)
  expect(jest.getTimerCount()).toBe(0)
})

it('follows a first load, and shows its end for four seconds', async () => {
  const { result } = await watchAtRest()
  act(() => {
    beginFirstLoad(['invoices', 'customers'])
    firstLoadArrived('customers')
  })
  expect([result.current.phase, loadPercent(result.current.firstLoad)]).toEqual(['first-load', 50])
  act(finishFirstLoad)
  await pass(3_900)
  expect(result.current.phase).toBe('loaded')
  // No event comes in between, so the model has to wake itself to leave `loaded`.
  await pass(2_000)
  expect(result.current.phase).toBe('saved')
})

it('lists the newest waiting writes and counts the rest', async () => {
  const { result } = await watchAtRest()
  act(() => {
    for (let at = 1; at <= 120; at++) noteWrite({ ...DEFAULT_NOTE, title: String(at) })
  })
  const { rows, rest } = waitingRows(result.current)
  expect([rows.length, rows[0]?.note.title, rest]).toEqual([30, '120', 'وغيرها: 90 تغييرًا'])
  expect(pendingFact(result.current)).toBe('120 تغييرًا بانتظار الإرسال الآن')
  expect(syncBadge({ ...result.current, phase: 'offline' })).toBe('99+')

  await pass(100)
  expect(pendingFact(result.current)).toBe('لا شيء بانتظار الإرسال')
})

it('shows a refusal at once, and sends every one again though the first fails', async () => {
  const { result } = await watchAtRest()
  const resend = jest.fn(async () => undefined)
  act(() => {
    noteWrite().refused({ code: 'permission-denied' }, resend)
    noteWrite().refused({ code: 'permission-denied' }, () => Promise.reject(new Error('الفترة مُقفلة')))
  })
  expect([result.current.phase, syncBadge(result.current)]).toEqual(['failed', '2'])

  // The answer is awaited after the clock has moved, as a resend that waits on a fake timer would
  // otherwise never end.
  const answer = syncNow(syncJournal().refused)
  await pass(100)
  expect(await answer).toBe('الفترة مُقفلة')
  expect(resend).toHaveBeenCalledTimes(1)
})

it('blames no server for what was not saved before the app was closed, and offers nothing to send', async () => {
  const { result } = await watchAtRest()
  const view = { ...result.current, phase: 'failed', refused: [unfinished] } as const
  expect(syncPillLabel(view)).toBe('المزامنة: تعذّر الحفظ. لم يُحفظ تغيير واحد. عرض التفاصيل')
  expect(syncWords(view).body).toBe('لم يُحفظ تغيير واحد في الدفتر. السبب مذكور أدناه.')
  expect(offersSyncNow(view)).toBe(false)
})

it('asks for a review of what landed in a period that was closed meanwhile', async () => {
  noteContact(false)
  // The closing day itself counts as closed: 30 April needs a review, 1 May does not. Contact is
  // restored before watching, because `review` replaces a calm phase and would not show over
  // `offline`.
  for (const date of [CLOSED_THROUGH, '2024-05-01']) noteWrite({ ...DEFAULT_NOTE, date }).landed()
  noteContact(true)
  expect((await watchAtRest()).result.current).toMatchObject({
    phase: 'review',
    review: [{ note: { date: CLOSED_THROUGH } }],
  })
  expect((await watchAtRest(true)).result.current).toMatchObject({ phase: undefined, hidden: true })
})

/*
 * Checks the sync status in three layers: which phase wins when several conditions hold at once,
 * how long a new phase must last before it is shown, and the Arabic words for it. The first two
 * feed plain inputs laid over one calm state, with times passed in, so no fake clock is needed.
 * The hold cases carry the state from one moment to the next, so the order of their rows matters.
 */
import {
  type HoldState,
  rawStatus,
  STALE_AFTER_MS,
  type StatusInput,
  type SyncPhase,
  stepSync,
} from './status'
import { ago, phaseWords } from './words'

const NOW = 100_000_000

/**
 * Leaves `reachable` out, which counts as online, so this alone gives `saved`.
 */
const calm: StatusInput = {
  now: NOW,
  online: true,
  pending: 0,
  failed: 0,
  review: 0,
  firstLoad: { active: false },
}

// Limits are tested on both sides: exactly twelve hours without contact is still `offline`, one
// millisecond more is `stale`; a load is `loaded` at 3,999 ms and `saved` at 4,000.
it.each<[string, Partial<StatusInput>, SyncPhase]>([
  ['a first load before a failure', { firstLoad: { active: true }, failed: 1 }, 'first-load'],
  ['a failure before a lost line', { failed: 1, online: false }, 'failed'],
  [
    'a lost line before pending writes',
    { reachable: false, pending: 1, lastSyncAt: NOW - STALE_AFTER_MS },
    'offline',
  ],
  ['more than twelve hours out of contact', { online: false, lastSyncAt: NOW - STALE_AFTER_MS - 1 }, 'stale'],
  ['an old contact on a good line', { lastSyncAt: 1 }, 'saved'],
  ['pending writes before a review', { pending: 1, review: 1 }, 'saving'],
  ['a review before a finished load', { review: 1, firstLoad: { active: false, doneAt: NOW } }, 'review'],
  ['a load just finished', { firstLoad: { active: false, doneAt: NOW - 3_999 } }, 'loaded'],
  ['a load finished four seconds ago', { firstLoad: { active: false, doneAt: NOW - 4_000 } }, 'saved'],
])('puts %s', (_case, input, phase) => {
  expect(rawStatus({ ...calm, ...input }).phase).toBe(phase)
})

const saving = { pending: 1 }
const unreachable = { reachable: false }
const offline = { online: false }

// A save first seen at 10 would show at 2,010, but by then it is over. Once shown, `saving` gives
// way 600 ms after the save ends, from 3,000 to 3,600. An unreachable server needs 12,000 ms and
// its return 1,500; a missing network needs 2,500, and a failure shows at once.
it.each<[string, [at: number, input: Partial<StatusInput>, shown: SyncPhase][]]>([
  [
    'a quick save',
    [
      [10, saving, 'saved'],
      [2_009, saving, 'saved'],
      [2_010, {}, 'saved'],
    ],
  ],
  [
    'a slow save',
    [
      [0, saving, 'saved'],
      [2_000, saving, 'saving'],
      [3_000, {}, 'saving'],
      [3_600, {}, 'saved'],
    ],
  ],
  [
    'a server out of reach',
    [
      [0, unreachable, 'saved'],
      [11_999, unreachable, 'saved'],
      [12_000, unreachable, 'offline'],
      [20_000, {}, 'offline'],
      [21_499, {}, 'offline'],
      [21_500, {}, 'saved'],
    ],
  ],
  [
    'a phone without a network',
    [
      [0, offline, 'saved'],
      [2_500, offline, 'offline'],
      [2_501, { failed: 1 }, 'failed'],
    ],
  ],
])('holds the shown phase through %s', (_case, moments) => {
  // With nothing shown yet, `saved` has no wait, so each case starts from it at 0.
  let state: HoldState = stepSync(undefined, rawStatus(calm), 0)
  for (const [at, input, shown] of moments) {
    state = stepSync(state, rawStatus({ ...calm, ...input }), at)
    // The moment stands on both sides so that a failed comparison tells which row it was.
    expect([at, state.shown]).toEqual([at, shown])
  }
})

// A time still to come reads as now. Arabic changes the noun with the number: plural at ten,
// singular at eleven, and a dual without a numeral for two.
it.each([
  [-5, 'الآن'],
  [1.5, 'منذ دقيقة'],
  [10, 'منذ 10 دقائق'],
  [11, 'منذ 11 دقيقة'],
  [120, 'منذ ساعتين'],
  [2 * 1_440, 'منذ يومين'],
  [103 * 1_440, 'منذ 103 يومًا'],
])('says %d minutes ago as "%s"', (minutes, text) => {
  expect(ago(NOW - minutes * 60_000, NOW)).toBe(text)
})

it('tells since when the books are stale, and agrees with the number of refusals', () => {
  // Without `lastSyncAt` the text can only say "for a while"; with it, the hours are counted. Two
  // refusals take the dual, so no digit appears.
  const figures = { pending: 0, failed: 2, review: 0, now: NOW }
  expect(phaseWords('stale', figures).body).toContain('بالخادم منذ مدة.')
  expect(phaseWords('stale', { ...figures, lastSyncAt: NOW - 13 * 3_600_000 }).body).toContain('منذ 13 ساعة.')
  expect(phaseWords('failed', figures).body).toContain('رفض الخادم تغييرين، فلم تُحفظ')
})

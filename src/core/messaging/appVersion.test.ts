/*
 * Exercises the version rules as plain functions: the current moment and the running build are
 * passed in, so no clock or network has to be faked. Most cases start from one sound answer and
 * override only the fields under test. A cached answer goes through the same parser as a fresh
 * one, so what parsing refuses cannot come back from the cache either.
 */
import {
  APK_HINT,
  type AppVersionInfo,
  parseAppVersion,
  readCachedVersion,
  shouldCheck,
  storeHint,
  UPDATE_CHECK_EVERY_MS,
  updateVerdict,
  versionLabel,
} from './appVersion'

const HOUR_MS = 3_600_000

/**
 * With `min` at 0 no build is too old, so a case is mandatory only if it raises `min` itself.
 */
const anInfo = (fields: Partial<AppVersionInfo> = {}): AppVersionInfo => ({
  url: 'https://example.com/app',
  latest: 120,
  latestName: '2.4',
  min: 0,
  mandatory: false,
  notes: '',
  store: 'play',
  ...fields,
})

describe('the answer of the service', () => {
  it('is read leniently, but for its link', () => {
    // Each field strays differently: the link has spaces and capitals, "120.9" is cut to 120, "x"
    // is no number and gives 0, 1 is not `true`, and an unknown store becomes "apk".
    const answer = {
      url: ' HTTPS://example.com/app ',
      latest: '120.9',
      min: 'x',
      mandatory: 1,
      store: 'other',
    }
    // The name is trimmed before it is cut to 40, so the leading space costs no letter.
    expect(parseAppVersion({ ...answer, latestName: ` ${'n'.repeat(50)}`, notes: 7 })).toEqual({
      url: 'HTTPS://example.com/app',
      latest: 120,
      latestName: 'n'.repeat(40),
      min: 0,
      mandatory: false,
      notes: '',
      store: 'apk',
    })
  })

  it.each(['http://example.com', 'https://', 'https://a b', 'javascript:alert(1)//https://a', undefined])(
    'is refused with the link %s',
    (url) => expect(parseAppVersion({ ...anInfo(), url })).toBeUndefined(),
  )
})

// Putting off 120 silences 120 but not 121, and never a build below `min`. Build 0 stands for an
// unknown build and gets no verdict, even with `min` at 119.
it.each([
  { build: 118, putOff: undefined, fields: {}, kind: 'optional' },
  { build: 118, putOff: 120, fields: {}, kind: 'none' },
  { build: 118, putOff: 120, fields: { latest: 121 }, kind: 'optional' },
  { build: 118, putOff: 120, fields: { min: 119 }, kind: 'mandatory' },
  { build: 118, putOff: undefined, fields: { mandatory: true }, kind: 'optional' },
  { build: 120, putOff: undefined, fields: { min: 120 }, kind: 'none' },
  { build: 0, putOff: undefined, fields: { min: 119 }, kind: 'none' },
])('build $build, with $putOff put off and $fields: $kind', ({ build, putOff, fields, kind }) => {
  expect(updateVerdict(anInfo(fields), build, putOff).kind).toBe(kind)
})

it('asks every six hours, and whenever the clock went back or it is forced', () => {
  const now = 100 * HOUR_MS
  // Exactly six hours is already due, five are not.
  const answers = [undefined, Number.NaN, now + 1, now - UPDATE_CHECK_EVERY_MS, now - 5 * HOUR_MS].map(
    (last) => shouldCheck(last, now),
  )
  expect(answers).toEqual([true, true, true, true, false])
  expect(shouldCheck(now, now, true)).toBe(true)
})

it('remembers an answer for a week, for the build that asked', () => {
  const now = 1_000 * HOUR_MS
  const read = (fields: object, build = 118) =>
    readCachedVersion(JSON.stringify({ at: now, build: 118, info: anInfo(), ...fields }), build, now)
  expect(read({})?.info).toEqual(anInfo())
  // In turn: another build asks, the moment lies ahead, 169 hours exceed the 168 of a week, and
  // the info has no link.
  expect([
    read({}, 119),
    read({ at: now + 1 }),
    read({ at: now - 169 * HOUR_MS }),
    read({ info: {} }),
  ]).toEqual(Array(4).fill(undefined))
  expect(readCachedVersion('{', 118, now)).toBeUndefined()
})

it('names the version and where it comes from', () => {
  // Without a build there is no label, even though the name "2.4" is still set.
  const names = [{}, { latestName: '' }, { latest: 0 }].map((fields) => versionLabel(anInfo(fields)))
  expect(names).toEqual(['الإصدار 2.4 (120)', 'الإصدار 120', ''])
  expect([storeHint('play'), storeHint('other')]).toEqual(['يفتح صفحة التطبيق في Google Play.', APK_HINT])
})

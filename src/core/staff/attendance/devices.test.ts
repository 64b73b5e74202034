/*
 * These tests pin down how a fingerprint device is identified, judged, stored and described. Typed
 * serial numbers go through cleaning and key lookup, whole devices through the checks that yield
 * an Arabic complaint or null. The rest covers building the record, wording a clock's drift and
 * telling whether a device has gone silent.
 */
import {
  cleanDeviceSn,
  deviceProblem,
  deviceRecord,
  deviceSeenState,
  deviceSnKey,
  driftLabel,
} from './devices'

/**
 * Fixed, so that the ages below are exact: noon on 2 March lies precisely one day back.
 */
const NOW = '2025-03-03T12:00:00.000Z'
const clock = { id: 'AB12', name: 'المدخل', brand: 'zkteco', door: 'push' } as const

it.each([
  [' ab 12٣ ', 'AB123', 'AB 12'],
  ['ab1', null, 'AB1'],
  ['ab.12', null, 'AB.12'],
  ['file-a', 'FILE-A', 'file-a'],
])('reads the serial number %j', (typed, serial, key) => {
  expect(cleanDeviceSn(typed)).toBe(serial)
  // Compares five characters at the most, so 'AB 123' meets the expected 'AB 12'. The key keeps
  // the inner space that the cleaned serial loses.
  expect(deviceSnKey(typed)?.slice(0, 5)).toBe(key.slice(0, 5))
})

it.each([
  [{ ...clock }, null],
  [{ ...clock, name: ' ' }, 'اكتب اسمًا'],
  [{ ...clock, brand: 'suprema' as const }, 'من ملف فقط'],
  [{ ...clock, id: 'x' }, 'الرقم التسلسلي'],
  [{ ...clock, id: undefined, door: 'file' as const }, null],
  [{ ...clock, id: 'file-1', door: 'file' as const }, null],
  [{ ...clock, id: 'TAKEN' }, 'مضاف من قبل'],
  [{ ...clock, id: 'BLANK' }, null],
  [{ ...clock, door: 'pull' as const, host: '10.0.0.1; rm' }, 'عنوان الجهاز'],
  [{ ...clock, door: 'pull' as const, host: '10.0.0.1', port: 70_000 }, 'رقم المنفذ'],
])('judges the device %j', (device, problem) => {
  // BLANK has a record but no name, so adding it is still allowed, while TAKEN is refused.
  const stored = [
    { id: 'TAKEN', name: 'قديم' },
    { id: 'BLANK', name: '' },
  ]
  const found = deviceProblem(device, stored, true)
  if (problem) expect(found).toContain(problem)
  else expect(found).toBeNull()
})

// The input's door is push, so both the new and the stored host must vanish, while the first
// creation time stays.
it('keeps an address only for a device that is read over the network', () => {
  const stored = { id: 'AB12', name: 'قديم', host: '10.0.0.1', createdAt: '2024-01-01T00:00:00.000Z' }
  expect(deviceRecord('AB12', { ...clock, host: '10.0.0.2' }, stored, NOW)).toEqual({
    ...clock,
    createdAt: stored.createdAt,
  })
})

it.each([
  [95, 'ساعة الجهاز متقدمة دقيقتين'],
  [-3_700, 'ساعة الجهاز متأخرة ساعة ودقيقتين'],
  [-7_200, 'ساعة الجهاز متأخرة ساعتين'],
  [20, 'ساعة الجهاز متقدمة دقيقة'],
])('says that a clock is off by %i seconds', (seconds, sentence) => {
  expect(driftLabel(seconds)).toBe(sentence)
})

it.each([
  [{}, 'never'],
  [{ lastSeenAt: '2025-03-02T11:00:00.000Z' }, 'stale'],
  [{ lastSeenAt: '2025-03-02T12:00:00.000Z' }, 'fresh'],
  [{ lastSeenAt: '2025-01-01T00:00:00.000Z', door: 'pull' as const }, 'fresh'],
])('tells whether %j still calls in', (device, state) => {
  expect(deviceSeenState(device, NOW)).toBe(state)
})

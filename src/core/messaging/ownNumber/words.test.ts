/*
 * Pins the wording and the formats at the points where they change: the hour, the day, the second
 * that has begun, the eighth character of a code. Ages are measured from one fixed moment that is
 * handed to the functions. The counts are picked to reach different Arabic noun forms, since one,
 * two, a few and many are each said differently.
 */
import { PAIRING_LIFE_MS, type WaOwnNumber, type WaOwnPairing } from './ownNumber'
import {
  formatPairingCode,
  formatWaPhone,
  pairingClock,
  pairingLife,
  sinceWords,
  waOwnErrorText,
  waOwnStatusLine,
} from './words'

const NOW = Date.parse('2026-03-20T12:00:00Z')
const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString()

// A moment ten minutes ahead reads like a recent one. Hours and days are rounded down, so one
// minute short of a day is still 23 hours.
it.each([
  ['', ''],
  ['soon', ''],
  [minutesAgo(-10), 'منذ دقائق'],
  [minutesAgo(59), 'منذ دقائق'],
  [minutesAgo(60), 'منذ ساعة واحدة'],
  [minutesAgo(2 * 60), 'منذ ساعتين'],
  [minutesAgo(5 * 60), 'منذ 5 ساعات'],
  [minutesAgo(24 * 60 - 1), 'منذ 23 ساعة'],
  [minutesAgo(24 * 60), 'منذ يوم واحد'],
  [minutesAgo(11 * 24 * 60), 'منذ 11 يومًا'],
])('tells since when: %s', (at, words) => {
  expect(sinceWords(at, NOW)).toBe(words)
})

it.each([
  [PAIRING_LIFE_MS, '2:28'],
  [59_001, '1:00'],
  [1, '0:01'],
  [-5, '0:00'],
])('writes %d ms on the clock', (ms, clock) => {
  expect(pairingClock(ms)).toBe(clock)
})

// `expired` outweighs both `renews` and any time left, as the third case shows.
it.each([
  { expired: false, renews: true, left: 0, text: 'انتهت صلاحية الرمز. نجهّز رمزًا جديدًا…' },
  { expired: false, renews: false, left: 0, text: 'انتهت صلاحية الرمز. اطلب رمزًا جديدًا.' },
  { expired: true, renews: true, left: 5_000, text: 'انتهت صلاحية الرمز. اطلب رمزًا جديدًا.' },
  { expired: false, renews: false, left: 61_000, text: 'صالح لدقيقتين تقريبًا. يتبقى 1:01' },
])('says "$text"', ({ left, text, ...pairing }) => {
  expect(pairingLife(pairing as WaOwnPairing, left).text).toBe(text)
})

it('writes codes and phone numbers so that they can be copied by eye', () => {
  expect(formatPairingCode('ab12 cd34')).toBe('AB12-CD34')
  // Seven characters are no whole code, so they are not split.
  expect(formatPairingCode('ab12cd3')).toBe('AB12CD3')
  expect(formatWaPhone('218910000000')).toBe('+218 91 000 0000')
  expect(formatWaPhone('+20 100')).toBe('+20100')
  // Text without digits gives nothing, not a lone "+".
  expect(formatWaPhone('لا رقم')).toBe('')
})

// A pause hides the connected status. Two waiting messages are the subject of their sentence and
// two sent ones the object, hence the two spellings of the dual. Without a moment of disconnection
// the title ends after the status.
it.each<[Partial<WaOwnNumber>, string, string]>([
  [{ status: 'connected', today: 2 }, 'متصل', 'أرسلتَ منه اليوم رسالتين.'],
  [{ status: 'connected', paused: true }, 'موقوف مؤقتًا', 'أوقفه فريق سابرل مؤقتًا، ورسائلك تنتظر.'],
  [{ status: 'disconnected', held: 1 }, 'غير متصل', 'رسالة واحدة بانتظار إعادة الربط.'],
  [{ status: 'disconnected', held: 2 }, 'غير متصل', 'رسالتان بانتظار إعادة الربط.'],
  [
    { status: 'disconnected', held: 3, disconnectedAt: minutesAgo(180) },
    'غير متصل منذ 3 ساعات',
    '3 رسائل بانتظار إعادة الربط.',
  ],
  [{ status: 'pending', method: 'qr' }, 'بانتظار الربط', 'امسح الرمز من واتساب على هاتفك.'],
])('describes %j', (number, title, detail) => {
  expect(waOwnStatusLine(number as WaOwnNumber, NOW)).toMatchObject({ title, detail })
})

it('has a sentence for a code that nobody foresaw', () => {
  // Both codes are unknown, so both must end in the same fallback.
  expect(waOwnErrorText('http_502')).toBe(waOwnErrorText('gone_fishing'))
})

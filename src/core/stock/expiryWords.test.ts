/*
 * Checks the Arabic wording exactly, so a changed space or separator fails here too.
 */
import { batchRow, expiryCounts, expiryDate, expiryWords } from './expiryWords'

// Two days have a word of their own without a digit, and the noun changes after 10.
it.each([
  [-103, 'انتهى منذ 103 يومًا'],
  [-10, 'انتهى منذ 10 أيام'],
  [-2, 'انتهى منذ يومين'],
  [-1, 'انتهى أمس'],
  [0, 'ينتهي اليوم'],
  [1, 'ينتهي غدًا'],
  [11, 'ينتهي بعد 11 يومًا'],
])('words %i days left', (daysLeft, words) => {
  expect(expiryWords(daysLeft)).toBe(words)
})

const ownWay = (day: string) => `[${day}]`

// 28 February ends the month in 2026 but not in 2028, a leap year. At a month's end even the
// caller's own writer is passed over; a day without its third part goes to it whole.
it.each([
  { day: '2026-02-28', writer: undefined, text: '02/2026' },
  { day: '2028-02-28', writer: undefined, text: '28/02/2028' },
  { day: '2026-02-28', writer: 'ymd-dash', text: '2026-02' },
  { day: '2026-02-28', writer: 'long', text: 'فبراير 2026' },
  { day: '2026-02-28', writer: ownWay, text: '02/2026' },
  { day: '2026-02', writer: ownWay, text: '[2026-02]' },
] as const)('writes $day as $text', ({ day, writer, text }) => {
  expect(expiryDate(day, writer)).toBe(text)
})

// On its expiry day a batch hasn't expired yet.
it.each([
  { expiresAt: '2024-05-01', row: 'ينتهي في 01.05.2024 · 3 شريط' },
  { expiresAt: '2024-04-30', row: 'انتهى في 04.2024 · 3 شريط' },
  { expiresAt: undefined, row: 'بدون تاريخ انتهاء · 3 شريط' },
])('names a batch that expires $expiresAt', ({ expiresAt, row }) => {
  expect(batchRow({ expiresAt }, 3, { unit: 'شريط' }, 'dmy-dot', '2024-05-01')).toBe(row)
})

it.each([
  { expired: 0, soon: 0, words: '' },
  { expired: 0, soon: 3, words: 'قارب على الانتهاء: 3 أصناف' },
  { expired: 1, soon: 2, words: 'منتهي الصلاحية: صنف واحد · قارب على الانتهاء: صنفين' },
])('counts $expired expired and $soon soon', ({ words, ...counts }) => {
  expect(expiryCounts(counts)).toBe(words)
})

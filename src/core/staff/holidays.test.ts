/*
 * Looks up holidays and Ramadan hours by day, mostly at the edges of a span and across New Year,
 * where the year of the day is not the year of storage. It also checks the message that a list of
 * holidays gets.
 */
import { holidayOn, holidaysProblem, ramadanOn, suggestedHolidays } from './holidays'

const newYear = { from: '2024-12-31', to: '2025-01-02', name: 'رأس السنة' }
/**
 * The lookup still finds this one on its first day, but holidaysProblem refuses it.
 */
const backwards = { from: '2024-05-01', to: '2024-04-30', name: 'عيد العمال' }

it.each([
  { day: '2025-01-02', holiday: newYear },
  { day: '2025-01-03', holiday: null },
  { day: '2024-05-01', holiday: backwards },
  { day: '2024-04-30', holiday: null },
])('finds the holiday of $day', ({ day, holiday }) => {
  // Both stand under 2024, so 2025-01-02 is found only by looking at the year before as well.
  expect(holidayOn(day, { holidays: { 2024: [backwards, newYear] } })).toBe(holiday)
})

it('applies the hours of Ramadan within its days, when there are any', () => {
  const hours = { from: '2030-12-26', to: '2031-01-24', periods: [{ start: '09:00', end: '14:00' }] }
  expect(ramadanOn('2031-01-24', { ramadan: { 2030: hours } })).toBe(hours)
  expect(ramadanOn('2031-01-25', { ramadan: { 2030: hours } })).toBeNull()
  expect(ramadanOn('2031-01-24', { ramadan: { 2030: { ...hours, periods: [] } } })).toBeNull()
})

it.each([
  { holidays: [...suggestedHolidays(2025), newYear], problem: null },
  { holidays: [{ ...newYear, name: ' ' }], problem: 'اكتب اسم العطلة.' },
  { holidays: [{ ...newYear, from: '2023-02-29' }], problem: '«رأس السنة»: اختر تاريخ العطلة.' },
  { holidays: [newYear, backwards], problem: '«عيد العمال»: آخر يوم قبل أول يوم.' },
])('answers a list of holidays with $problem', ({ holidays, problem }) => {
  // 29 February 2023 does not exist, so the date is refused before the last day is looked at.
  expect(holidaysProblem(holidays)).toBe(problem)
})

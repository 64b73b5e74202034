/** The day or month that a cell of a sales report names, however the older program wrote it. */

import { parseSheetDay } from '@/core/imports/sheetDay'
import type { PriorPeriod } from '@/core/sales/priorSale'
import { normalizeArabic } from '@/core/values/arabicText'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import { toLatinDigits } from '@/core/values/typedNumbers'

/** No day here: in a report, a year and a slash begin a month. */
const SLASHED_DAY = /^\d{4}[/.]\d{1,2}[/.]/
const SHORT_YEAR = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{2})$/
const YEAR_MONTH = /^(\d{4})[/.-](\d{1,2})$/
const MONTH_YEAR = /^(\d{1,2})[/.-](\d{4})$/

// biome-ignore format: one month to a row
export const MONTH_WORDS: ReadonlyMap<string, number> = new Map([
  ['يناير', 'jan', 'january'],
  ['فبراير', 'feb', 'february'],
  ['مارس', 'mar', 'march'],
  ['ابريل', 'إبريل', 'أبريل', 'apr', 'april'],
  ['مايو', 'may'],
  ['يونيو', 'يونية', 'jun', 'june'],
  ['يوليو', 'يولية', 'jul', 'july'],
  ['اغسطس', 'أغسطس', 'aug', 'august'],
  ['سبتمبر', 'sep', 'sept', 'september'],
  ['اكتوبر', 'أكتوبر', 'oct', 'october'],
  ['نوفمبر', 'nov', 'november'],
  ['ديسمبر', 'dec', 'december'],
].flatMap((words, at) => words.map((word) => [normalizeArabic(word), at + 1] as const)))

/** Nothing for a week, a quarter, a year or a range. */
export function parsePeriodCell(cell: unknown): PriorPeriod | undefined {
  const text = toLatinDigits(String(cell ?? ''))
    .trim()
    .replace(/\s+/g, ' ')
  const day = SLASHED_DAY.test(text) ? undefined : parseSheetDay(text)
  if (day) return dayPeriod(day)
  const [, dayOfMonth = '', monthOfDay = '', shortYear] = SHORT_YEAR.exec(text) ?? []
  if (shortYear) return dayPeriod(dayText(`20${shortYear}`, monthOfDay, dayOfMonth))

  const [year, month] =
    YEAR_MONTH.exec(text)?.slice(1) ?? MONTH_YEAR.exec(text)?.slice(1).reverse() ?? wordsOfMonth(text)
  return monthPeriod(Number(year), Number(month))
}

function dayText(year: string, month: string, day: string): IsoDay {
  return [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-')
}

/** A day that no calendar has would stay in the books without anybody finding it. */
function dayPeriod(date: IsoDay): PriorPeriod | undefined {
  return isIsoDay(date) ? { period: 'day', date } : undefined
}

function monthPeriod(year: number, month: number): PriorPeriod | undefined {
  const exists = year >= 1990 && year <= 2100 && month >= 1 && month <= 12
  return exists ? { period: 'month', date: dayText(String(year), String(month), '1') } : undefined
}

/** "شهر 3 2024", "march 2024": a year and one other word. */
function wordsOfMonth(text: string): readonly [year?: string, month?: string | number] {
  const words = normalizeArabic(text)
    .replace(/^شهر /, '')
    .split(/[\s/,-]+/)
    .filter(Boolean)
  const isYear = (word: string) => /^\d{4}$/.test(word)
  const [word = '', ...others] = words.filter((each) => !isYear(each))
  if (words.length !== 2 || others.length > 0) return []
  return [words.find(isYear), /^\d{1,2}$/.test(word) ? word : MONTH_WORDS.get(word)]
}

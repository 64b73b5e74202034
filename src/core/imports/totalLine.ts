/** The lines of a sheet that only add the others up. */
import { normalizeArabic } from '@/core/values/arabicText'

export const TOTAL_LINE_WORDS = [
  'الاجمالي',
  'الإجمالي',
  'المجموع',
  'الاجمالي العام',
  'المجموع الكلي',
  'المجموع العام',
  'الإجمالي العام',
  'اجمالي',
  'مجموع',
  'total',
  'grand total',
  'sum',
].map(normalizeArabic)

export const TOTAL_LINE = 'سطر مجموع'

const keyOf = (cell: string) => normalizeArabic(cell.replace(/\s*:\s*$/, ''))

/** Where a date is expected, what follows the word changes nothing. */
export function isTotalLine(cell: string): boolean {
  const key = keyOf(cell)
  return TOTAL_LINE_WORDS.some((word) => key === word || key.startsWith(`${word} `))
}

/** Where a name is expected, only the word alone is none: a business may be called "المجموع للتجارة". */
export function isTotalName(name: string): boolean {
  return TOTAL_LINE_WORDS.includes(keyOf(name))
}

/** No goods are called "إجمالي المخزون". */
export const isTotalOfGoods = (name: string) => keyOf(name).startsWith('اجمالي ')

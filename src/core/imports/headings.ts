/** Which column of a sheet holds which field, told by its heading, however that is spelled. */
import { normalizeArabic } from '@/core/values/arabicText'

/** The headings of each field. Where two fields want a column, the earlier one is asked first. */
export type HeadingWords<Field extends string> = Readonly<Record<Field, readonly string[]>>

/** How lists of our trades head the names of their goods. */
// biome-ignore format: by trade
export const GOODS_NAMES = [
  'اسم الصنف', 'الصنف', 'اسم المنتج', 'المنتج', 'اسم السلعة', 'السلعة', 'اسم البضاعة', 'البضاعة', 'اسم المادة',
  'اسم الدواء', 'الدواء', 'اسم المستحضر', 'اسم القطعة', 'اسم الجهاز', 'اسم الموديل',
  'اسم الطبق', 'اسم الوجبة', 'اسم المشروب', 'اسم الخدمة', 'اسم البند',
  'product', 'product name', 'item', 'item name', 'description',
]

/** Counted from 0; -1 where the sheet has none. */
export type Columns<Field extends string> = Readonly<Record<Field, number>>

type Match = (heading: string, words: readonly string[]) => boolean

const isExactly: Match = (heading, words) => words.includes(heading)
/** "المبيعات (د.ل)" is the column "المبيعات". */
const beginsWith: Match = (heading, words) => words.some((word) => heading.startsWith(`${word} `))

/** "سعر شراء" is the column "سعر الشراء". A first word tells more: "اسم المورد" is not the column "الاسم". */
const headingKey = (heading: string) => normalizeArabic(heading).replace(/ ال(?=\S\S)/g, ' ')

function keyed<Field extends string>(table: HeadingWords<Field>): readonly (readonly [Field, string[]])[] {
  const rows = Object.entries(table) as [Field, readonly string[]][]
  return rows.map(([field, words]) => [field, words.map(headingKey)])
}

/** The books are kept in dinars: "Price USD" is no price in them, nor is what somebody owes in dollars. */
const IN_FOREIGN_MONEY =
  /[$€¥₺]|(?<!\p{L})(usd|eur|cny|try|dollars?|euros?|(ب?ال|ب)?(دولار|يورو|يوان|ليره))(?!\p{L})/u

/**
 * Suppliers say how many are in a carton, and what it costs. That is neither the shop's stock nor the price of a piece.
 * A column of units is one all the same: "الوحدة (حبة/كرتونة)".
 */
const OF_A_CARTON =
  /^(?!الوحده|unit \().*(?<!\p{L})(cartons?|ctns?|dozen|(ب?ال|لل|ب|ل)?(كرتون(ه|ات)?|كراتين|دزينه|درزن|دسته)|في (علبه|صندوق|باكيت|كيس|ربطه)|(ال)?عدد بال(علبه|صندوق|باكيت|كيس|ربطه)|(qty|quantity) per)(?!\p{L})/u

/** Many shops sell by the box. Where a list has the price of a piece as well, that one is theirs. */
const PRICE_OF_A_PIECE = /^سعر (حبه|قطعه)(?!\p{L})/u
const PRICE_OF_A_BOX = /^سعر (علبه|صندوق|باكيت|كيس|ربطه)(?!\p{L})/u

function keysOf(header: readonly string[]): string[] {
  const keys = header.map((heading) => headingKey(heading ?? ''))
  const left = [IN_FOREIGN_MONEY, OF_A_CARTON]
  if (keys.some((key) => PRICE_OF_A_PIECE.test(key))) left.push(PRICE_OF_A_BOX)
  return keys.map((key) => (left.some((words) => words.test(key)) ? '' : key))
}

/** Each column serves one field. */
export function claimedColumns<Field extends string>(
  header: readonly string[],
  table: HeadingWords<Field>,
): Columns<Field> {
  const headings = keysOf(header)
  const fields = keyed(table)
  const columns = new Map(fields.map(([field]) => [field, -1]))
  const taken = new Set<number>()
  for (const matches of [isExactly, beginsWith]) {
    for (const [field, words] of fields) {
      if (columns.get(field) !== -1) continue
      const column = headings.findIndex((heading, index) => !taken.has(index) && matches(heading, words))
      columns.set(field, column)
      if (column >= 0) taken.add(column)
    }
  }
  return Object.fromEntries(columns) as Columns<Field>
}

/**
 * Two fields may name one column. With `keepsLongest`, a heading is the field's that knows most of it, and no other's
 * because it begins alike: "الاسم العلمي للدواء" is not the name.
 */
export function sharedColumns<Field extends string>(
  header: readonly string[],
  table: HeadingWords<Field>,
  { keepsLongest = false } = {},
): Columns<Field> {
  const headings = keysOf(header)
  const fields = keyed(table)
  const longest = fields.flatMap(([, words]) => words).sort((a, b) => b.length - a.length)
  const isOfOther = (heading: string, words: readonly string[]) => {
    const known = longest.find((word) => `${heading} `.startsWith(`${word} `))
    return known !== undefined && !words.includes(known)
  }
  const columnOf = (words: readonly string[]) => {
    const column = headings.findIndex((heading) => isExactly(heading, words))
    if (column >= 0) return column
    return headings.findIndex(
      (heading) => beginsWith(heading, words) && !(keepsLongest && isOfOther(heading, words)),
    )
  }
  return Object.fromEntries(fields.map(([field, words]) => [field, columnOf(words)])) as Columns<Field>
}

/** Those that were found, in the order of the table. */
export function foundFields<Field extends string>(columns: Columns<Field>): Field[] {
  return (Object.keys(columns) as Field[]).filter((field) => columns[field] >= 0)
}

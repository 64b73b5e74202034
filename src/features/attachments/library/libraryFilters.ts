/** What narrows the library: a kind of file, a time, and words. */
import { KIND_FILTER_LABEL } from '@/core/attachments/fileTypes'
import { matchesDocument } from '@/core/attachments/references'
import type { Attachment, DocumentKind } from '@/core/records/attachment'
import { addDays, addMonths, type IsoDay, isoDay, monthOf, startOfMonth } from '@/core/values/days'

/**
 * "all" is no kind of document, only the absence of a choice.
 */
export type KindFilter = 'all' | DocumentKind

export type DateFilter = 'all' | 'month' | 'last-month' | 'quarter' | 'year'

export const KIND_OPTIONS: readonly { readonly value: KindFilter; readonly label: string }[] = [
  { value: 'all', label: 'الكل' },
  ...(['image', 'pdf', 'sheet', 'doc', 'other'] as const).map((kind) => ({
    value: kind,
    label: KIND_FILTER_LABEL[kind],
  })),
]

export const DATE_OPTIONS: readonly { readonly value: DateFilter; readonly label: string }[] = [
  { value: 'all', label: 'كل الأوقات' },
  { value: 'month', label: 'هذا الشهر' },
  { value: 'last-month', label: 'الشهر الماضي' },
  { value: 'quarter', label: 'آخر 90 يومًا' },
  { value: 'year', label: 'هذه السنة' },
]

/**
 * Days are compared as ISO text, whose alphabetical order is also the order in time.
 */
export function isWithin(day: IsoDay, filter: DateFilter, today: IsoDay): boolean {
  switch (filter) {
    case 'month':
      return monthOf(day) === monthOf(today)
    case 'last-month':
      // Goes back from the first of the month, a day that every month has; from the 31st, the
      // month before might have no such day.
      return monthOf(day) === monthOf(addMonths(startOfMonth(today), -1))
    case 'quarter':
      // The day exactly 90 days back is included. There is no upper end, so a day after today
      // passes as well.
      return day >= addDays(today, -90)
    case 'year':
      return day.slice(0, 4) === today.slice(0, 4)
    default:
      // Reached by "all".
      return true
  }
}

export type LibraryQuestion = {
  readonly text: string
  readonly kind: KindFilter
  readonly date: DateFilter
}

/**
 * Keeps the order of the documents, and all three conditions must hold. Undefined goes through as
 * undefined, so that a caller can tell loading from no match. A document without `createdAt` gets
 * an empty day, which "all" lets through but "quarter" and "year" do not.
 */
export function filteredDocuments(
  documents: readonly Attachment[] | undefined,
  { text, kind, date }: LibraryQuestion,
  words: ReadonlyMap<string, readonly string[]>,
  today: IsoDay,
): readonly Attachment[] | undefined {
  return documents?.filter(
    (document) =>
      (kind === 'all' || document.kind === kind) &&
      isWithin(document.createdAt ? isoDay(Date.parse(document.createdAt)) : '', date, today) &&
      matchesDocument(document, text, words.get(document.id)),
  )
}

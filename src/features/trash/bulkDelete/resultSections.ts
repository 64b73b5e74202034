/** How a deletion of several records went, in the order in which it is told. */
import type { BulkDeleteResult } from '@/books/trash/bulkDelete'
import { documentsText, skippedByReason } from '@/core/trash/preflight'
import type { DeleteTarget } from '@/core/trash/targets'
import { counted, NOUNS } from '@/core/values/counted'

export type ResultSection = {
  readonly title: string
  /**
   * A key into the theme's colours, which the result card looks up by this name.
   */
  readonly tone: 'paid' | 'inkSoft' | 'warn' | 'debt'
  readonly lines?: readonly string[]
}

const MOST_NAMED = 8

const documents = (targets: readonly DeleteTarget[]) => documentsText(targets.length, targets[0]?.kind)

/**
 * Names at most eight records and counts the rest: of eleven lines, eight stay and a ninth tells
 * of three others. Up to eight, the list is returned as it came.
 */
function firstOf(lines: readonly string[]): readonly string[] {
  const unnamed = lines.length - MOST_NAMED
  return unnamed > 0 ? [...lines.slice(0, MOST_NAMED), `و${counted(unnamed, NOUNS.otherRecord)}`] : lines
}

/**
 * The first section is there whatever happened; the others are added only when they have something
 * to tell. A run without trouble gives one section, or two if other documents went along.
 */
export function resultSections({
  deleted,
  carried,
  skipped,
  failed,
  notReached,
}: BulkDeleteResult): ResultSection[] {
  const sections: ResultSection[] = [
    deleted.length > 0
      ? { title: `تم حذف ${documents(deleted)}`, tone: 'paid' }
      : { title: 'لم يُحذف شيء', tone: 'inkSoft' },
  ]
  if (deleted.length > 0 && carried.length > 0)
    sections.push({ title: `ما يتبعها ويُحذف معها: ${documents(carried)}`, tone: 'inkSoft' })
  for (const { text, items } of skippedByReason(skipped))
    sections.push({
      title: `لم يُحذف: ${text}`,
      tone: 'warn',
      lines: firstOf(items.map(({ label }) => label)),
    })
  if (failed.length > 0) {
    // A run that broke off as a whole has an empty label, so its message stands alone, without a
    // colon before it.
    const lines = failed.map(({ label, message }) => (label ? `${label}: ${message}` : message))
    sections.push({ title: 'تعذّر الحذف', tone: 'debt', lines: firstOf(lines) })
  }
  if (notReached.length > 0)
    sections.push({ title: `أوقفت الحذف قبل ${documents(notReached)}`, tone: 'inkSoft' })
  return sections
}

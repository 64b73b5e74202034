/** What is said before an import is taken back, and after. */
import type { ImportUndoResult } from '@/books/imports/undoImport'
import { IMPORT_NOUNS } from '@/core/imports/importBatches'
import type { KeptRecord } from '@/core/imports/undoPlan'
import { counted, countedSubject } from '@/core/values/counted'
import type { Notice } from '@/ui/notices/NoticeRow'
import { firstOf } from './words'

/**
 * The heading counts all that is kept, whatever firstOf makes of the lines. With nothing kept it
 * gives an empty string, which undoneNotice filters out.
 */
export function keptWords(kept: readonly KeptRecord[]): string {
  if (kept.length === 0) return ''
  const lines = kept.map(({ name, reason }) => (name ? `${name}: ${reason}` : reason))
  return `يبقى ${countedSubject(kept.length, IMPORT_NOUNS.record)}:\n${firstOf(lines)}`
}

/** `restored` names the figures that were put back beside the records. */
export function undoneNotice(
  { done, kept, failed }: ImportUndoResult,
  restored: readonly string[] = [],
): Notice {
  const failures = failed.map(({ name, message }) => (name ? `${name}: ${message}` : message))
  // Only failures turn the tone to a warning; kept records don't. A count of 0 is told only if no
  // figure was restored either: with `done` 0 and one figure restored, the first line is the plain
  // sentence without a number.
  return {
    tone: failed.length > 0 ? 'warn' : 'paid',
    lines: [
      done > 0 || restored.length === 0
        ? `تم التراجع عن ${counted(done, IMPORT_NOUNS.record)}.`
        : 'تم التراجع.',
      restored.length > 0 ? `عاد إلى ما كان عليه: ${restored.join('، ')}.` : '',
      keptWords(kept),
      failures.length > 0 ? `تعذّر الباقي:\n${firstOf(failures)}` : '',
    ].filter(Boolean),
  }
}

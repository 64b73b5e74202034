/** What the user is told once the files that he attached have been dealt with. */
import type { AttachResult } from '@/books/attachments/attachFiles'
import { documentErrorMessage } from '@/core/attachments/documentErrors'
import { LedgerRefusal } from '@/core/values/refusal'
import type { Notice } from '@/ui/notices/NoticeRow'

export const DEMO_LINE = 'المرفقات تُحفظ على خادم المحل، فلا تُضاف ولا تُفتح في المحل التجريبي.'

export const DEMO_NOTICE: Notice = { tone: 'warn', lines: [DEMO_LINE] }

/** Nothing when all of them were sent. */
export function noticeOf(results: readonly AttachResult[]): Notice | undefined {
  const problems = results.flatMap((result) => {
    if (!result.ok) return result.name ? `${result.name}: ${result.reason}` : result.reason
    return result.status === 'failed' && result.reason ? result.reason : []
  })
  const waiting = results.filter((result) => result.ok && result.status === 'pending').length
  const lines = [...problems, ...keptLines(waiting)]
  return lines.length > 0 ? { tone: problems.length > 0 ? 'debt' : 'warn', lines } : undefined
}

function keptLines(waiting: number): string[] {
  if (waiting === 0) return []
  return [
    waiting === 1
      ? 'حُفظ المرفق على هذا الجهاز، ويُرفع حين يعود الاتصال.'
      : 'حُفظت المرفقات على هذا الجهاز، وتُرفع حين يعود الاتصال.',
  ]
}

/** A rule of the books has its own sentence, as for an owner who only looks at the app as one of his team. */
export function failureNotice(error: unknown): Notice {
  const line = error instanceof LedgerRefusal ? error.message : documentErrorMessage(error)
  return { tone: 'debt', lines: [line] }
}

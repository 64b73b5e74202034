/*
 * Turns the statement on screen into a print job and offers it in a bar for sending. The job is
 * built inside the callback given to usePrinting, once a target is known, from the same lines and
 * window that the page shows. A statement without a window still needs a last day on paper, so it
 * ends today and has no first day.
 */
import type { PartyKind } from '@/core/parties/partyEntry'
import { DocSendBar } from '@/features/print/DocSendBar'
import { statementJob } from '@/features/print/statementJobs'
import { usePrinting } from '@/features/print/usePrinting'
import { captionOf } from '@/features/print/usePublicLink'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSettings } from '@/store/views/settings'
import type { StatementView } from './useStatement'

/** The statement as it is on screen, on its way to paper or into a file. */
export function StatementPaper({ party, statement }: { party: PartyKind; statement: StatementView }) {
  const { person, name, project, lines, window, foreign, held } = statement
  const settings = useSettings()
  const today = useCurrentDay()
  const printing = usePrinting(
    (target) => {
      const shownName = project ? `${name} · ${project.name}` : name
      const shown = {
        person,
        name: shownName,
        lines,
        foreign,
        held,
        from: window?.from,
        to: window?.to ?? today,
      }
      return statementJob(party, shown, settings, target)
    },
    project ? 'مشاركة كشف المشروع' : 'مشاركة كشف الحساب',
  )
  // Only the whole account of a customer gets the WhatsApp and link options, because both name the
  // statement by the customer's id alone. That id could not tell one project from the full
  // account.
  const isWholeAccount = party === 'customer' && !project
  const link = {
    kind: 'statement',
    docId: person.id,
    caption: captionOf(settings.merchantName, `كشف حساب ${name}`),
  } as const
  return (
    <DocSendBar
      paper="a4"
      printing={printing}
      wa={isWholeAccount ? { kind: 'statement', id: person.id, customerId: person.id } : undefined}
      link={isWholeAccount ? link : undefined}
    />
  )
}

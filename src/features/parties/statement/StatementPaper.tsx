import type { PartyKind } from '@/core/parties/partyEntry'
import { partyDetails } from '@/core/sales/partyDetails'
import { DocSendBar } from '@/features/print/DocSendBar'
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
    (target) => ({
      doc: {
        kind: 'statement',
        party,
        props: {
          name: project ? `${name} · ${project.name}` : name,
          phone: person.phone,
          details: partyDetails(person),
          lines,
          foreign,
          held,
          from: window?.from,
          to: window?.to ?? today,
        },
      },
      settings,
      paper: 'a4',
      copies: 1,
      target,
    }),
    project ? 'مشاركة كشف المشروع' : 'مشاركة كشف الحساب',
  )
  const link = {
    kind: 'statement',
    docId: person.id,
    caption: captionOf(settings.merchantName, `كشف حساب ${name}`),
  } as const
  return <DocSendBar printing={printing} link={party === 'customer' && !project ? link : undefined} />
}

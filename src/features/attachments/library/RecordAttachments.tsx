/*
 * A page with the attachments of a single record, named by a ref that arrives as text. The text is
 * parsed and built anew before use, and the list is mounted only when the user's capabilities
 * allow that record.
 */
import { canSeeDocument, parseRef } from '@/core/attachments/references'
import { refLine } from '@/core/attachments/resolveRef'
import { docRef } from '@/core/records/attachment'
import { Attachments } from '@/features/attachments/Attachments'
import { useCapabilities } from '@/store/team/capabilities'
import { useResolvedRefs } from '@/store/views/attachments'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'

const TITLE = 'المرفقات'

/** The attachments of one record, for the lists that show only how many it has. */
export function RecordAttachments({ recordRef }: { recordRef: string }) {
  const can = useCapabilities()
  // Serves the subtitle alone; the page works without it.
  const [resolved] = useResolvedRefs([recordRef])
  const parsed = parseRef(recordRef)
  const ref = parsed && docRef(parsed.kind, parsed.id)
  // The check takes a document, so the record is wrapped as one that belongs to it alone. A ref
  // that cannot be parsed ends on the same locked page.
  if (!ref || !canSeeDocument({ refs: [ref] }, can)) {
    const empty = {
      icon: 'lock',
      title: 'لا صلاحية',
      body: 'صلاحيتك في هذا النشاط لا تشمل مرفقات هذا السجل.',
    } as const
    return <StatePage title={TITLE} empty={empty} />
  }
  return (
    <Screen>
      <PageHeader back title={TITLE} subtitle={resolved && refLine(resolved)} />
      <ColumnScroll underHeader>
        <Attachments recordRef={ref} />
      </ColumnScroll>
    </Screen>
  )
}

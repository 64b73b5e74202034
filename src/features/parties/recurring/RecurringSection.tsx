/** The invoices that write themselves for one customer. */
import { useState } from 'react'

import type { CustomerRecord } from '@/core/parties/parties'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { useCapabilities } from '@/store/team/capabilities'
import { useRecurring } from '@/store/views/lists'
import { useRunTotal } from '@/store/views/prices'
import { useHomeShape, useWords } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { ScheduleRow } from './ScheduleRow'
import { ScheduleSheet } from './ScheduleSheet'

/**
 * The wrapper tells three states apart: undefined keeps the sheet closed, an empty object opens it
 * for a new schedule, and one with a schedule opens it for editing.
 */
type Edited = { readonly schedule?: RecurringInvoice }

export function RecurringSection({ customer }: { customer: CustomerRecord }) {
  const { sell } = useCapabilities()
  // Viewing as somebody else removes adding and editing, while the schedules stay readable.
  const mayWrite = useViewAs() === null && sell
  // Undefined while the list is not known, which is not the same as empty: the first shows the
  // loading note, the second the explanation.
  const known = useRecurring(customer.id)
  const schedules = known ?? []
  const totalOf = useRunTotal()
  const [edited, setEdited] = useState<Edited>()
  // Tests the right to sell and not mayWrite, so a seller who views as somebody else still sees
  // the panel. For others it stays away while the list is unknown too.
  if (schedules.length === 0 && !sell) return null

  // With no schedule yet, the short label alone would say too little to a screen reader, so the
  // spoken one names the recurring invoice.
  const add = {
    label: schedules.length > 0 ? 'جدولة أخرى' : 'جدولة',
    accessibilityLabel: schedules.length > 0 ? 'جدولة أخرى' : 'جدولة فاتورة دورية',
    kind: 'add',
    onPress: () => setEdited({}),
  } as const

  return (
    <>
      <Panel
        title="فوترة دورية"
        icon="refresh-circle"
        count={schedules.length || undefined}
        action={mayWrite ? add : undefined}
      >
        {!known && <Quiet>جارٍ التحميل…</Quiet>}
        {known?.length === 0 && <Explanation />}
        {schedules.map((schedule) => (
          <ScheduleRow
            key={schedule.id}
            schedule={schedule}
            total={totalOf?.(schedule)}
            onEdit={mayWrite ? () => setEdited({ schedule }) : undefined}
          />
        ))}
      </Panel>
      {edited && (
        <ScheduleSheet customer={customer} existing={edited.schedule} onClose={() => setEdited(undefined)} />
      )}
    </>
  )
}

/**
 * The article is joined straight to the business's own word for a customer, so that word must come
 * without one. The examples and rhythms change with the shape of the business.
 */
function Explanation() {
  const { customer } = useWords()
  const isOffice = useHomeShape() === 'office'
  return (
    <Quiet>
      {isOffice
        ? `فاتورة تُكتب لهذا ال${customer} كل أسبوع أو كل شهر أو كل 3 أشهر: الاشتراك الشهري، الأتعاب، عقد الصيانة.`
        : `فاتورة تُكتب لهذا ال${customer} كل شهر أو كل سنة: الإيجار، عقد الصيانة، الاشتراك.`}
    </Quiet>
  )
}

/*
 * Lists audit events under a picker that narrows them to one action. AuditLog holds the chosen
 * action, while Events reads and filters, so the picker stays in place while events load or when
 * none match. The display settings pass through as `look` and are spread onto each row.
 */
import { useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { AUDIT_ACTION_LABEL } from '@/core/activity/auditEvent'
import { useAuditEvents } from '@/store/views/useAuditEvents'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Panel } from '@/ui/panels/Panel'
import { Picker } from '@/ui/pickers/Picker'
import { type AuditLook, AuditRowView } from './AuditRowView'

const ANY_ACTION = 'كل الإجراءات'

/**
 * The empty value means no filter, which Events tests for. The rest follows AUDIT_ACTION_LABEL, so
 * an action without a label there cannot be picked, though its events still appear under the empty
 * choice.
 */
const ACTIONS = [
  { value: '', label: ANY_ACTION },
  ...Object.entries(AUDIT_ACTION_LABEL).map(([value, label]) => ({ value, label })),
]

/** The sensitive changes, read live from the database for as long as this is on screen. */
export function AuditLog(look: AuditLook) {
  const { bottom } = useSafeAreaInsets()
  const [action, setAction] = useState('')
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}
    >
      <Card>
        <Picker
          label="الإجراء"
          flow={false}
          placeholder={ANY_ACTION}
          options={ACTIONS}
          value={action}
          onChange={setAction}
        />
      </Card>
      <Events action={action} look={look} />
    </ScrollView>
  )
}

function Events({ action, look }: { action: string; look: AuditLook }) {
  const events = useAuditEvents(true)
  if (!events) return <LoadingCard />
  if (events.length === 0) {
    return (
      <EmptyState
        icon="shield"
        title="لا تغييرات موثّقة بعد"
        body="تظهر هنا التعديلات الحساسة، باسم من فعلها."
      />
    )
  }
  // Filtering comes after the check for an empty log, which keeps two messages apart: nothing
  // recorded yet, and nothing for this choice. With only 'void' and 'price' events, choosing
  // 'refund' gives the second.
  const shown = events.filter((event) => !action || event.action === action)
  if (shown.length === 0) return <EmptyState icon="shield" title="لا شيء هنا" body="لا شيء بهذه الشروط." />
  return (
    <Panel title="السجل الموثّق" icon="shield-check" count={shown.length}>
      {shown.map((event) => (
        <AuditRowView key={event.id} event={event} {...look} />
      ))}
    </Panel>
  )
}

const styles = StyleSheet.create({ page: { gap: 12, paddingHorizontal: 16 } })

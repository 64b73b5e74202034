/*
 * Moves a ticket to another status, saved by the press itself with no separate button. The choices
 * depend on the status that the ticket has now. A press marks the row, locks the list while the
 * write runs and closes the sheet when it is done; a failure leaves the sheet open with its text
 * and the rows free for another try.
 */
import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'

import { setWorkOrderStatus } from '@/books/repairs/workOrders'
import {
  knownStatus,
  STATUS_LABEL,
  statusChoices,
  type WorkOrder,
  type WorkOrderStatus,
} from '@/core/repairs/workOrders'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

export function StatusForm({ ticket, onDone }: { ticket: WorkOrder; onDone: () => void }) {
  const { c } = useTheme()
  // Serves the look alone: it greys the pressed row while the write runs. After a failure it keeps
  // its value, but the row is no longer grey because the form is not busy.
  const [picked, setPicked] = useState<WorkOrderStatus>()
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر تغيير الحالة. حاول مجددًا.'),
  )
  // The stored status goes through knownStatus first, and both the label and the choices are
  // looked up by its result.
  const current = knownStatus(ticket.status)

  const choose = (status: WorkOrderStatus) => {
    setPicked(status)
    return submit(async () => {
      // onDone waits for this, so the sheet does not close on a status that was not stored.
      await setWorkOrderStatus(ticket.id, status)
      onDone()
    })
  }

  return (
    <EditSheet title="غيّر الحالة" busy={isBusy} onClose={onDone}>
      <Muted size={13}>{`الحالة الآن: ${STATUS_LABEL[current]}`}</Muted>
      <Card style={styles.list}>
        {statusChoices(current).map((status, at) => (
          <Pressable
            key={status}
            role="button"
            disabled={isBusy}
            onPress={() => choose(status)}
            style={({ pressed }) => [
              styles.row,
              at > 0 && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
              pressed && { backgroundColor: c.cardAlt },
            ]}
          >
            <Text bold tone={isBusy && status === picked ? c.muted : c.ink}>
              {STATUS_LABEL[status]}
            </Text>
          </Pressable>
        ))}
      </Card>
      <RefusalNote text={error} />
    </EditSheet>
  )
}

/**
 * Without padding the rows reach the edges of the card, and the clipping keeps the colour of a
 * pressed row inside its corners.
 */
const styles = StyleSheet.create({
  list: { padding: 0, overflow: 'hidden' },
  row: { minHeight: 54, justifyContent: 'center', paddingHorizontal: 16 },
})

/*
 * Draws a button that sends a document to its customer on WhatsApp, and the notice that comes of
 * it. `useWaSend` decides if sending is possible and holds the busy state and the notice, while
 * the button only passes presses and dismissals back to it.
 */
import { type WaSendKind, waSendLabel } from '@/core/messaging/sending'
import type { RecordId } from '@/core/records/record'
import { WhatsAppMark } from '@/ui/brand/marks'
import { Button } from '@/ui/controls/Button'
import { NoticeRow } from '@/ui/notices/NoticeRow'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useWaSend } from './useWaSend'

type WaSendButtonProps = { kind?: WaSendKind; id?: RecordId; customerId?: RecordId }

/** Nothing where the document cannot be sent to its customer from here. */
export function WaSendButton({ kind, id, customerId }: WaSendButtonProps) {
  const { c } = useTheme()
  const { available, busy, send, notice, clear } = useWaSend(kind, id, customerId)
  if (!available || !kind) return null
  return (
    <>
      <Button
        variant="secondary"
        icon={<WhatsAppMark size={17} color={c.accentFg} />}
        busy={busy}
        onPress={send}
      >
        {waSendLabel(kind)}
      </Button>
      <NoticeRow notice={notice} onDismiss={clear} />
    </>
  )
}

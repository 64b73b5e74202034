/** The changes of this phone that are not simply in the books: refused, in a closed period, or still waiting. */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { ONLY_COPY } from '@/store/sync/words'
import { isOnlyCopy, waitingRows } from '@/store/views/syncSigns'
import type { SyncView } from '@/store/views/syncView'
import { canRetry, dismissLanded, dismissRefused } from '@/store/writes/journal'
import { REFUSAL_WORDS } from '@/store/writes/refusalCode'
import type { PendingWrite } from '@/store/writes/storedJournal'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ChangeRow } from './ChangeRow'

type ListProps = { view: SyncView }

/**
 * A change is refused with or without a code. The paragraph under the title appears when at least
 * one entry has a code other than 'unfinished': two entries that are both 'unfinished' show none,
 * while one that has no code at all brings it up. In each row canRetry chooses between the resend
 * button and a line of advice, and that line depends on whether the entry still has its steps.
 * Resending is left to the caller through onResend, but hiding goes straight to the journal.
 */
export function RefusedChanges({ view, onResend }: ListProps & { onResend: (entry: PendingWrite) => void }) {
  const { c } = useTheme()
  // The theme hook stands above this return, so the order of hooks stays the same when the list
  // empties or fills.
  if (view.refused.length === 0) return null
  const refresh = <FlatIcon name="refresh-circle" size={18} color={c.ink} />
  return (
    <ChangeList title="لم تُحفظ في الدفتر" warning={c.debt}>
      {view.refused.some(({ code }) => code !== 'unfinished') && (
        <Muted size={12.5}>
          {isOnlyCopy(view)
            ? ONLY_COPY.refused
            : 'رفضها الخادم، فأُزيلت من هذا الجهاز أيضًا. أعد إرسالها إن زال السبب، أو سجّلها من جديد.'}
        </Muted>
      )}
      {view.refused.map((entry) => (
        <ChangeRow
          key={entry.id}
          entry={entry}
          now={view.now}
          reason={entry.code && { text: REFUSAL_WORDS[entry.code], tone: 'debt' }}
        >
          {canRetry(entry.id) ? (
            <Button variant="secondary" icon={refresh} onPress={() => onResend(entry)}>
              أعد الإرسال
            </Button>
          ) : (
            <Muted grow size={12.5}>
              {entry.steps ? 'سجّلته في نشاط آخر. افتحه لتعيد إرساله.' : 'سجّله من جديد إن لم تفعل بعد.'}
            </Muted>
          )}
          <Button variant="ghost" onPress={() => dismissRefused(entry.id)}>
            إخفاء
          </Button>
        </ChangeRow>
      ))}
    </ChangeList>
  )
}

/**
 * The reason is the fixed wording for 'closed-period', whatever code the entry itself has. The
 * button goes to dismissLanded, not to the dismissRefused of the refused list, so the two must not
 * be swapped.
 */
export function ClosedPeriodChanges({ view }: ListProps) {
  const { c } = useTheme()
  if (view.review.length === 0) return null
  return (
    <ChangeList title="في فترة مُقفلة" warning={c.warn}>
      {view.review.map((entry) => (
        <ChangeRow
          key={entry.id}
          entry={entry}
          now={view.now}
          reason={{ text: REFUSAL_WORDS['closed-period'], tone: 'warn' }}
        >
          <Button variant="secondary" onPress={() => dismissLanded(entry.id)}>
            تمت المراجعة
          </Button>
        </ChangeRow>
      ))}
    </ChangeList>
  )
}

export function WaitingChanges({ view }: ListProps) {
  // The count decides whether the section is shown; the rows come from waitingRows, with a closing
  // text in `rest` when there is one. These rows get neither a reason nor buttons.
  if (view.pending === 0) return null
  const { rows, rest } = waitingRows(view)
  return (
    <ChangeList title="بانتظار الإرسال من هذا الجهاز">
      {rows.map((entry) => (
        <ChangeRow key={entry.id} entry={entry} now={view.now} />
      ))}
      {rest && <Muted>{rest}</Muted>}
    </ChangeList>
  )
}

/** With a `warning` colour, its heading carries a triangle. */
function ChangeList({ title, warning, children }: PropsWithChildren<{ title: string; warning?: string }>) {
  // One colour serves the triangle and the title together. Without it the icon is left out and the
  // title's tone is undefined, as in the waiting list.
  return (
    <View style={styles.list}>
      <View style={styles.heading}>
        {warning && <FlatIcon name="danger-triangle" size={18} color={warning} />}
        <Text role="heading" aria-level={3} bold grow size={14} tone={warning}>
          {title}
        </Text>
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  list: { gap: 8 },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})

/** All there is to know of the sync status: how it stands, what waits, what was refused, and what to do. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useOrders } from '@/store/live/ordersWindow'
import { connectionWords, OFFLINE_EXPLAINER, ONLY_COPY } from '@/store/sync/words'
import { useSetting, useWords } from '@/store/views/settings'
import { useOpenBusiness } from '@/store/views/shops'
import {
  isOnlyCopy,
  lastSyncFact,
  offersSyncNow,
  pendingFact,
  syncAskedWords,
  syncWords,
} from '@/store/views/syncSigns'
import { type SyncView, syncNow } from '@/store/views/syncView'
import { canRetry } from '@/store/writes/journal'
import type { PendingWrite } from '@/store/writes/storedJournal'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { ClosedPeriodChanges, RefusedChanges, WaitingChanges } from './changeLists'
import { LoadProgress } from './LoadProgress'
import { PhaseTile } from './PhaseIcon'
import { useBusinessSync } from './useBusinessSync'

/**
 * Reads the sync view once and hands that same object to every section, so the heading, the facts
 * and the lists cannot disagree within a render. The two ways of sending end in one shared message
 * at the bottom, where the later result replaces the earlier.
 */
export function SyncDetails() {
  const { c } = useTheme()
  const view = useBusinessSync()
  const [message, setMessage] = useState<string>()
  // Wraps the general retry only; its busy flag is what the button below shows while the attempt
  // runs.
  const { isBusy, run } = useOneAtATime()
  // A refused sale may have closed an order, and is sent again with as much of that as nobody has changed since.
  useOrders(view.refused.length > 0)

  // Sends this single entry. A text coming back from syncNow is a problem and is shown as it is;
  // without one the message says that the entry was sent again.
  const resend = async (entry: PendingWrite) => setMessage((await syncNow([entry])) ?? 'أُعيد الإرسال.')
  const tryNow = async () => {
    // The old result is cleared first, so that it is not taken for the outcome of the attempt now
    // running. It also means that the same words appear anew in the live region when the second
    // attempt ends like the first.
    setMessage(undefined)
    // Of the refused writes only those that canRetry accepts are handed over. With three refused
    // and one of them retryable, syncNow gets a list of one; with none it is still called, with an
    // empty list.
    const problem = await syncNow(view.refused.filter(({ id }) => canRetry(id)))
    setMessage(problem ?? syncAskedWords(view))
  }

  return (
    <View style={styles.details}>
      <Head view={view} />
      <Facts view={view} />
      {view.firstLoad.active && <LoadProgress load={view.firstLoad} />}
      <RefusedChanges view={view} onResend={resend} />
      <ClosedPeriodChanges view={view} />
      <WaitingChanges view={view} />
      {offersSyncNow(view) && (
        <Button
          busy={isBusy}
          onPress={() => run(tryNow)}
          icon={<FlatIcon name="refresh-circle" color={c.accentInk} />}
        >
          حاول الآن
        </Button>
      )}
      {message && (
        <Muted role="status" aria-live="polite" align="center">
          {message}
        </Muted>
      )}
      {isOnlyCopy(view) ? (
        <Explainer title="دفاترك على هذا الجهاز" sentences={ONLY_COPY.explainer} />
      ) : (
        <Explainer title="العمل بدون إنترنت" sentences={OFFLINE_EXPLAINER} />
      )}
    </View>
  )
}

/**
 * Icon and words derive from the same view, so the colour of the tile fits the sentence beside it.
 */
function Head({ view }: { view: SyncView }) {
  const { title, body } = syncWords(view)
  return (
    <View style={styles.line}>
      <PhaseTile phase={view.phase} size={48} />
      <View style={styles.grows}>
        <Text role="heading" aria-level={2} bold size={17}>
          {title}
        </Text>
        <Muted>{body}</Muted>
      </View>
    </View>
  )
}

/**
 * Lists label and value pairs in a framed box. Books that exist only on this device get two rows,
 * the business and where the books are kept, since connection and last sync say nothing about
 * them; otherwise there are four.
 */
function Facts({ view }: { view: SyncView }) {
  const { c } = useTheme()
  const listed = useOpenBusiness()
  const merchantName = useSetting('merchantName')
  const { book } = useWords()
  const isOnline = view.connection === 'online'
  // The fallbacks use || so that an empty name is passed over like an absent one: first the listed
  // name, then the merchant's name from the settings, then the general word for the books.
  const business = { label: 'النشاط المفتوح', value: listed?.name || merchantName || book, tone: c.ink }
  const onlyHere = [business, { label: 'مكان الدفاتر', value: ONLY_COPY.place, tone: c.ink }]
  // The warning colour is kept for what may need attention. Pending writes get it only while the
  // connection is not online: 3 waiting offline are marked, 3 waiting online are not, and 0 never
  // are. The last sync is marked by the phase 'stale' and not by its age here.
  const withServer = [
    business,
    { label: 'الاتصال', value: connectionWords(view.connection), tone: isOnline ? c.paid : c.warn },
    { label: 'آخر مزامنة كاملة', value: lastSyncFact(view), tone: view.phase === 'stale' ? c.warn : c.ink },
    {
      label: 'على هذا الجهاز',
      value: pendingFact(view),
      tone: view.pending > 0 && !isOnline ? c.warn : c.ink,
    },
  ]

  // The label serves as the key, so a new row needs a label that no other row in the same list
  // has.
  return (
    <View style={[styles.box, styles.framed, { borderColor: c.ruleSoft }]}>
      {(isOnlyCopy(view) ? onlyHere : withServer).map(({ label, value, tone }) => (
        <View key={label} style={styles.line}>
          <Muted>{label}</Muted>
          <Text bold grow size={13} align="end" tone={tone}>
            {value}
          </Text>
        </View>
      ))}
    </View>
  )
}

/**
 * Sets a title over a list of sentences, each with a bullet that is hidden from screen readers, so
 * that only the sentence is read. The sentences are their own keys and must therefore differ
 * within one explainer.
 */
function Explainer({ title, sentences }: { title: string; sentences: readonly string[] }) {
  const { c } = useTheme()
  return (
    <View style={[styles.box, { backgroundColor: c.paper }]}>
      <Text role="heading" aria-level={3} bold size={13.5}>
        {title}
      </Text>
      {sentences.map((sentence) => (
        <View key={sentence} style={styles.point}>
          <Muted aria-hidden size={12.5}>
            •
          </Muted>
          <Text grow size={12.5} tone={c.inkSoft}>
            {sentence}
          </Text>
        </View>
      ))}
    </View>
  )
}

/**
 * The box style is shared by the facts and the explainer, which differ only in what is laid over
 * it: a hairline frame for the first, a paper background for the second.
 */
const styles = StyleSheet.create({
  details: { gap: 14, paddingTop: 4, paddingBottom: 16 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  grows: { flex: 1 },
  box: { gap: 8, padding: 14, borderRadius: radius },
  framed: { borderWidth: StyleSheet.hairlineWidth },
  point: { flexDirection: 'row', gap: 8 },
})

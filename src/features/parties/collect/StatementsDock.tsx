/*
 * Runs the sending of statements to the ticked customers from a bar below the list.
 * `sendStatements` reports through `setRun`, which drives both the progress text and the buttons,
 * and asks through a callback whether to stop. While a run goes on, the stop button and the back
 * key both raise the same flag.
 */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { CollectionRow } from '@/core/wholesale/collections'
import { useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { useBackKey } from '@/ui/page/useBackKey'
import type { SelectionState } from '@/ui/rows/useSelection'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type StatementRun, sendStatements } from './sendStatements'

type StatementsDockProps = {
  selection: SelectionState
  /** All debtors, also those whom a filter hides since they were ticked. */
  rows: readonly CollectionRow[]
}

/**
 * With 5 failures three are written out and the last line counts the other 2.
 */
const FAILURES_SHOWN = 3

/** Sends the ticked customers their statements, and tells how it went. */
export function StatementsDock({ selection, rows }: StatementsDockProps) {
  const [run, setRun] = useState<StatementRun>()
  // A ref and not state: the callback given to `sendStatements` belongs to the render in which the
  // run began, and would go on seeing the state of that render.
  const isStopped = useRef(false)
  // False before the first report and again after the one marked finished, whose outcome stays on
  // view beside the buttons.
  const isRunning = run !== undefined && !run.isFinished

  async function sendAll() {
    // Built from all debtors, so a ticked customer whom the filter now hides still has his name;
    // one who is no longer a debtor gets an empty name.
    const names = new Map(rows.map(({ customerId, name }) => [customerId, name]))
    const ticked = Array.from(selection.ids, (id) => ({ id, name: names.get(id) ?? '' }))
    // Lowered before each run, or one that follows a stopped run would be told to stop as soon as
    // it asked.
    isStopped.current = false
    const { stopped } = await sendStatements(ticked, setRun, () => isStopped.current)
    // When the service ends the run, all stay ticked for another day.
    if (!stopped) selection.setAll([])
  }
  // Only raises the flag. The stop button stays until `sendStatements` has reported a finished
  // run.
  const stop = () => {
    isStopped.current = true
  }
  // Else the key would put the selection away, and the sending would go on unseen.
  useBackKey(isRunning ? stop : undefined)

  return (
    <FormBar>
      <Progress run={run} />
      {isRunning ? (
        <Button variant="secondary" onPress={stop}>
          أوقف الإرسال
        </Button>
      ) : (
        <View style={styles.buttons}>
          <Button disabled={selection.ids.size === 0} onPress={sendAll} style={styles.grows}>
            {selection.ids.size > 0 ? `أرسل كشوف الحساب (${selection.ids.size})` : 'أرسل كشوف الحساب'}
          </Button>
          <Button variant="secondary" onPress={selection.clear}>
            {run ? 'تم' : 'إلغاء'}
          </Button>
        </View>
      )}
    </FormBar>
  )
}

/**
 * Before any run it tells what to do, during one it counts those done, and afterwards those sent,
 * both out of `of`.
 */
function Progress({ run }: { run: StatementRun | undefined }) {
  const { c } = useTheme()
  const { customers } = useWords()
  if (!run) return <Muted>{`اختر ${customers}، ثم يُرسل إلى كل واحد منهم كشف حسابه عبر واتساب.`}</Muted>

  const { isFinished, done, of, sent, stopped, failures } = run
  // Negative when fewer than three have failed, as with 1 failure, which gives -2; the closing
  // line is drawn only above zero.
  const rest = failures.length - FAILURES_SHOWN
  return (
    <View role="status" aria-live="polite">
      <Text bold>
        {isFinished ? `أُرسلت كشوف الحساب: ${sent} من ${of}.` : `جارٍ الإرسال: ${done} من ${of}…`}
      </Text>
      {stopped && <Text size={13} tone={c.debt}>{`توقّف الإرسال. ${stopped}`}</Text>}
      {failures.slice(0, FAILURES_SHOWN).map((failure) => (
        <Muted key={failure} numberOfLines={1}>
          {failure}
        </Muted>
      ))}
      {rest > 0 && <Muted>{`ولم يُرسل إلى ${rest} غيرهم.`}</Muted>}
    </View>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: 8 },
  grows: { flex: 1 },
})

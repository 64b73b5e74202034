/*
 * Shows a worker's tick and wage for a day and records changes to either. The view works out
 * whether he is here and whether the day is paid, and useAttendance holds the typed wage and does
 * the writing. A tick marks or unmarks the day at once, while a changed wage is written when its
 * field is left, and only for a worker who is already ticked here. A refused write shows its text
 * under the row.
 */
import { memo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { markLabourDay, unmarkLabourDay } from '@/books/projects/labour/labourDays'
import type { LabourDay, Worker } from '@/core/projects/site/labour'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { useFinishOnLeave } from '@/features/projects/daybook/useFinishOnLeave'
import { useSetting } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TickRow } from '@/ui/forms/TickRow'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { refusalText } from '@/ui/notices/refusals'
import { useTheme } from '@/ui/theme/ThemeProvider'

type AttendanceRowProps = {
  worker: Worker
  projectId: RecordId
  day: IsoDay
  /** His work on that day, on whichever project. */
  mark: LabourDay | undefined
  /** The name of the project that he is marked on, where it is another one. */
  elsewhere: string | undefined
  mayMark: boolean
  /** Absent for whoever may not change the workers. */
  onEdit?: (workerId: RecordId) => void
}

/** One worker on one day: whether he came, and what that day pays him. */
export const AttendanceRow = memo(function AttendanceRow(props: AttendanceRowProps) {
  // memo compares the props one by one, so an `onEdit` made anew on each render of the parent
  // makes the row render again.
  const { worker, mark, elsewhere, mayMark, onEdit } = props
  const { c } = useTheme()
  // A mark alone is not enough: with a mark on another project `elsewhere` holds its name, and the
  // box stays unticked.
  const isHere = mark !== undefined && elsewhere === undefined
  // A mark tied to an expense is paid. Both the tick and the wage are then locked, whatever
  // `mayMark` says.
  const isPaid = Boolean(mark?.expenseId)
  const { rate, setRate, error, tick, finishRate } = useAttendance(props, isHere)
  const stopped = worker.active ? undefined : 'متوقف عن العمل'
  return (
    <View style={[styles.worker, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <View style={styles.tick}>
          <TickRow
            label={worker.name}
            detail={elsewhere ? `اليوم في ${elsewhere}` : stopped}
            chip={isPaid ? 'دُفعت' : undefined}
            checked={isHere}
            disabled={!mayMark || isPaid}
            onPress={tick}
          />
        </View>
        <NumericInput
          aria-label={`يومية ${worker.name}`}
          flow={false}
          readOnly={!mayMark || isPaid}
          value={rate}
          onChangeText={setRate}
          onBlur={finishRate}
          style={[styles.rate, (!mayMark || isPaid) && { color: c.muted, backgroundColor: c.paperAlt }]}
        />
        {onEdit && (
          <IconButton label={`عدّل ${worker.name}`} onPress={() => onEdit(worker.id)}>
            <FlatIcon name="pen-new-square" size={18} color={c.inkSoft} />
          </IconButton>
        )}
      </View>
      {error && (
        <View style={styles.refusal}>
          <RefusalNote text={error} />
        </View>
      )}
    </View>
  )
})

function useAttendance({ worker, projectId, day, mark }: AttendanceRowProps, isHere: boolean) {
  const decimals = useSetting('decimals')
  const [typed, setRate] = useState<string>()
  const [error, setError] = useState<string>()
  // The day's own rate goes before the worker's present wage, so raising his wage from 100 to 120
  // leaves a day marked at 100 showing 100.
  const stored = mark?.rate ?? worker.dailyWage
  // undefined means that nothing was typed and the field follows `stored`. An emptied field is ''
  // and stays empty, which `||` would not allow.
  const rate = typed ?? toDecimalString(stored, decimals)

  // Catches the failure and keeps its text, so the callers below need not wait for it or handle
  // it. The last refusal is cleared before each new try.
  const write = async (change: () => Promise<unknown>) => {
    setError(undefined)
    try {
      await change()
    } catch (failure) {
      setError(refusalText(failure))
    }
  }
  const markHere = () =>
    write(async () => {
      // Marking also serves to change the rate of a day already marked, so the note is passed
      // along with it.
      const marked = { worker, projectId, date: day, note: mark?.note }
      await markLabourDay({ ...marked, rate: parseFilled(rate, decimals, stored) })
      // What was typed while this was being written stays.
      setRate((now) => (now === typed ? undefined : now))
    })
  // Once the mark is gone, `stored` falls back to the daily wage. Holding the shown text as typed
  // keeps a day's 120 from turning into the usual 100.
  const unmark = (id: RecordId) => {
    // Who is unticked by mistake gets his own rate back with the next tick.
    setRate(rate)
    return write(() => unmarkLabourDay(id))
  }

  /** Before he is ticked, the rate only waits for that. */
  const finishRate = () => {
    // Compares amounts and not texts, so leaving the field without a real change writes nothing.
    if (isHere && parseFilled(rate, decimals, stored) !== stored) markHere()
  }

  // Runs the same step as the field's blur. If both run, the second writes nothing once the mark
  // already carries the new rate.
  useFinishOnLeave(finishRate)

  return {
    rate,
    setRate,
    error,
    // A worker marked on another project is not here, so a tick takes the marking path with this
    // project's id and never removes the other mark by `unmark`.
    tick: () => (isHere && mark ? unmark(mark.id) : markHere()),
    finishRate,
  }
}

const styles = StyleSheet.create({
  worker: { borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingEnd: 14 },
  tick: { flex: 1 },
  rate: { width: 84, textAlign: 'center' },
  refusal: { paddingHorizontal: 14, paddingBottom: 10 },
})

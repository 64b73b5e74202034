/** One recurring expense: what it costs and when, each of its runs, and all that can be changed. */
import { router } from 'expo-router'
import { type ReactNode, useMemo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { clearRunOverride } from '@/books/expenses/runAmounts'
import { resumeExpenseSchedule } from '@/books/expenses/schedules'
import { amountHistory, type ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { type MarkedRun, markedRuns } from '@/core/expenses/markedRuns'
import { isDue, resumeOverrides } from '@/core/expenses/occurrences'
import { methodLabel } from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import { describeRhythm } from '@/core/sales/runDays'
import { formatDay } from '@/core/values/days'
import { openSchedule } from '@/features/expenses/runs/DueList'
import { AmountChangeSheet } from '@/features/expenses/sheets/AmountChangeSheet'
import { ResumeSheet } from '@/features/expenses/sheets/pauseSheets'
import { useRecord } from '@/store/state/snapshot'
import { useCurrentDay } from '@/store/views/currentDay'
import { useMoneyText } from '@/store/views/moneyText'
import { useSchedulePlan } from '@/store/views/schedules'
import { useSettings } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Chip } from '@/ui/controls/Chip'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import { alertRefusal } from '@/ui/notices/refusals'
import { UndoBar } from '@/ui/notices/UndoBar'
import { Card } from '@/ui/page/Card'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { PanelHead, PanelSlice } from '@/ui/panels/Panel'
import { type ListHandle, RecordList } from '@/ui/rows/RecordList'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { EndCard } from './EndCard'
import { RunRow } from './RunRow'
import { ScheduleForm } from './ScheduleForm'
import { scheduleOn } from './ScheduleRow'
import { askToDeleteSchedule, pauseSchedule } from './useScheduleChanges'

const TITLE = 'المصروفات الدورية'

/**
 * Handed to the page only once the record is known to be gone, not while it is still loading.
 */
const GONE = { icon: 'calendar', title: 'هذا المصروف الدوري حُذف.' } as const

/**
 * Keeps the loading and the missing record away from the page itself, so that SchedulePage and its
 * hooks can rely on having a schedule.
 */
export function ExpenseScheduleScreen({ id }: { id: RecordId }) {
  const schedule = useUntilLeft(id, useRecord('expenseSchedules', id))
  // Null means that the schedule was deleted and undefined that it has not loaded yet; only the
  // first gets the text about the deletion.
  if (!schedule) return <StatePage title={TITLE} empty={schedule === null ? GONE : undefined} />
  return <SchedulePage schedule={schedule} />
}

/**
 * What is open over or in the page. One value for all four means that opening one closes the
 * other.
 */
type Open = 'edit' | 'end' | 'amount' | 'resume'

/**
 * A run marked 'before' may share its key with another row, so the mark goes into the key: k
 * becomes truek for the one and falsek for the other.
 */
const keyOf = ({ key, mark }: MarkedRun) => `${mark === 'before'}${key}`

/**
 * Joins the schedule with its plan into rows, and keeps which form or sheet is open and the last
 * message. The parts below report back through close, finish and setMessage, while the changed
 * figures arrive through the store hooks.
 */
function SchedulePage({ schedule }: { schedule: ExpenseSchedule }) {
  const mayWrite = useViewAs() === null
  const plan = useUntilLeft(schedule.id, useSchedulePlan(schedule.id))
  // Undefined until the plan has loaded, which the list and the count in its heading can tell
  // apart from a plan without runs.
  const runs = useMemo(() => (plan ? markedRuns(schedule, plan) : undefined), [schedule, plan])
  const [open, setOpen] = useState<Open>()
  const [message, setMessage] = useState<string>()
  const page = useRef<ListHandle>(null)
  const close = () => setOpen(undefined)
  const show = (what: Open) => {
    setOpen(what)
    // These two are drawn in the head of the list, which may be scrolled out of sight. The amount
    // and resume sheets lie outside the list and need no scrolling.
    if (what === 'edit' || what === 'end') page.current?.scrollToTop()
  }

  // A save may come back with another id than the one on this page. The page of that schedule is
  // then opened, since this one would go on showing the old schedule.
  const finish = (id: RecordId, done: string) => {
    close()
    setMessage(done)
    if (id !== schedule.id) openSchedule(id)
  }
  // Removes the override of the run, which is how a skip is stored. Both outcomes are handled
  // here, so the row that calls it has nothing to wait for.
  const unskip = ({ key }: MarkedRun) =>
    clearRunOverride(schedule.id, key).then(
      () => setMessage('أُلغي التخطّي'),
      (error) => alertRefusal(error, 'تعذّر التغيير'),
    )
  const resume = useResuming(schedule, plan, setMessage)

  // Everything above the runs scrolls along with them as the head of one list. The heading of the
  // runs closes its panel itself if there are none, because no row follows to do it. Resuming asks
  // first only if runs were missed; with none it goes ahead at once with skip set to false.
  const head = (
    <View style={styles.head}>
      {open === 'edit' && <ScheduleForm schedule={schedule} onCancel={close} onDone={finish} />}
      {open === 'end' && (
        <EndCard
          schedule={schedule}
          onClose={close}
          onDone={() => {
            close()
            setMessage('حُفظ موعد الانتهاء')
          }}
        />
      )}
      <Summary schedule={schedule} />
      {mayWrite && (
        <Actions
          schedule={schedule}
          dueOn={plan?.find(isDue)?.runOn}
          onOpen={show}
          onResume={() => (resume.missed > 0 ? show('resume') : resume.run(false))}
          say={setMessage}
        />
      )}
      <PanelSlice first last={runs?.length === 0}>
        <PanelHead title="المواعيد" count={runs?.length} />
      </PanelSlice>
    </View>
  )

  // The last row closes the panel that the heading in the head has opened. While the runs are
  // loading the count falls back to 0, which makes the last place -1 and matches no row.
  return (
    <Screen>
      <PageHeader title={schedule.name} subtitle={describeRhythm(schedule)} back />
      <RecordList ref={page} hasFields rows={runs} keyOf={keyOf} head={head} empty={null}>
        {(run, place) => (
          <PanelSlice last={place === (runs?.length ?? 0) - 1}>
            <RunRow schedule={schedule} run={run} onUnskip={mayWrite ? () => unskip(run) : undefined} />
          </PanelSlice>
        )}
      </RecordList>
      {open === 'amount' && <AmountChangeSheet schedule={schedule} onClose={close} onDone={setMessage} />}
      <ResumeSheet
        visible={open === 'resume'}
        missed={resume.missed}
        onClose={close}
        onAnswer={(skip) => {
          // The sheet is closed before the write starts, and the outcome is told by a message or
          // an alert afterwards.
          close()
          resume.run(skip)
        }}
      />
      {message && <UndoBar message={message} onDismiss={() => setMessage(undefined)} />}
    </Screen>
  )
}

/** The runs that fell into the pause are asked about, those that were recorded all the same are not. */
function useResuming(
  schedule: ExpenseSchedule,
  plan: ReturnType<typeof useSchedulePlan>,
  say: (message: string) => void,
) {
  const today = useCurrentDay()
  // The overrides that resuming today would need, one key for each run that fell into the pause.
  // Only the keys are used, to count them.
  const keys = Object.keys(resumeOverrides(schedule, today))
  // Returning an empty array from flatMap drops a run that is not posted. Without a plan the set
  // is empty, and each key then counts as missed.
  const posted = new Set(plan?.flatMap(({ state, key }) => (state === 'posted' ? key : [])))
  // With keys a, b and c, of which b was recorded during the pause, missed is 2. At 0 there is
  // nothing to ask and the caller resumes directly.
  return {
    missed: keys.filter((key) => !posted.has(key)).length,
    // The answer goes to the books as it is, and what to do with each missed run is settled there.
    run: (skip: boolean) =>
      resumeExpenseSchedule(schedule.id, skip).then(
        () => say(`استؤنف ${schedule.name}`),
        (error) => alertRefusal(error, 'تعذّر الاستئناف'),
      ),
  }
}

/**
 * The card with the figures as they stand today. Status, next run and amount are worked out from
 * the schedule for the current day, so they can change overnight without anything being saved.
 */
function Summary({ schedule }: { schedule: ExpenseSchedule }) {
  const settings = useSettings()
  const written = useMoneyText()
  const { status, next, amount } = scheduleOn(schedule, useCurrentDay())
  const payee = useRecord('suppliers', schedule.paidToSupplierId)
  const category = useRecord('categories', schedule.categoryId)
  const day = (iso: string) => formatDay(iso, settings.dateFormat)
  // A change from the first run on has taken the place of what it began with.
  const history = amountHistory(schedule).filter(({ from }, at, steps) => from !== steps[at + 1]?.from)
  // The category and the payee are looked up by id and may be missing or still loading. They are
  // filtered out on drawing, so no empty place is left between the dots.
  const facts = [methodLabel(schedule.method, settings.paymentMethods), category?.name, payee?.name]
  // A condition that fails leaves false or undefined in the array. The filter takes these out, so
  // that its length tells whether the row of chips is needed at all.
  const chips: ReactNode[] = [
    status === 'paused' && (
      <Chip key="paused" tone="warn">
        موقوف
      </Chip>
    ),
    status === 'ended' && <Chip key="ended">انتهى</Chip>,
    schedule.auto && (
      <Chip key="auto" tone="accent">
        تلقائي
      </Chip>
    ),
  ].filter(Boolean)

  // The history appears from two steps on. Steps from days 1, 1 and 8 become two, as the first
  // gives way to the second with the same day, and both are listed. The day can serve as the key
  // because neighbours with equal days have been merged.
  return (
    <Card style={styles.summary}>
      {schedule.varies ? (
        <Text bold size={24}>
          يتغيّر
        </Text>
      ) : (
        <FittedMoney value={amount} size={28} />
      )}
      {chips.length > 0 && <View style={styles.chips}>{chips}</View>}
      <Muted>{facts.filter(Boolean).join(' · ')}</Muted>
      {next && <Muted>{`القادم ${day(next)}`}</Muted>}
      {schedule.endsOn && <Muted>{`ينتهي في ${day(schedule.endsOn)}`}</Muted>}
      {history.length > 1 &&
        history.map(({ from, amount: was, byName }) => (
          <Muted key={from} size={12}>
            {[`من ${day(from)}: ${written(was)}`, byName].filter(Boolean).join(' · ')}
          </Muted>
        ))}
    </Card>
  )
}

type ActionsProps = {
  schedule: ExpenseSchedule
  /** The oldest run that is still to be paid. */
  dueOn: string | undefined
  onOpen: (what: Open) => void
  /**
   * The parent decides whether this opens the question about missed runs or resumes at once.
   */
  onResume: () => void
  say: (message: string) => void
}

/**
 * Offers only what fits the state of the schedule. An active one can be paused, a paused one
 * resumed, and an ended one can be neither, nor be ended again or get a new amount. Editing and
 * deleting are there in each state.
 */
function Actions({ schedule, dueOn, onOpen, onResume, say }: ActionsProps) {
  const { status } = scheduleOn(schedule, useCurrentDay())
  const { id } = schedule
  const edit: PageAction = {
    key: 'edit',
    label: 'تعديل',
    icon: 'pen-new-square',
    onPress: () => onOpen('edit'),
  }
  const amount: PageAction = {
    key: 'amount',
    label: 'غيّر المبلغ',
    icon: 'dollar',
    onPress: () => onOpen('amount'),
  }
  const pause: PageAction = {
    key: 'pause',
    label: 'أوقف مؤقتًا',
    icon: 'clock-circle',
    onPress: () => pauseSchedule(schedule, say),
  }
  const resume: PageAction = { key: 'resume', label: 'استأنف', icon: 'refresh-circle', onPress: onResume }
  // The way back is taken in the callback and not straight after the call, so the page stays where
  // it is while the question is open.
  const remove = () => askToDeleteSchedule(schedule, () => goBack())
  return (
    <ProjectActions
      primary={
        dueOn
          ? {
              label: 'تسجيل الدفع',
              // Goes to the list of expenses and asks for the form through the address:
              // useOpenForm reads record and run, opens the form for that run and then clears
              // both. The run is given by its planned day, as in dueOn.
              onPress: () => router.push({ pathname: '/expenses', params: { record: id, run: dueOn } }),
            }
          : undefined
      }
      tiles={[
        edit,
        ...(schedule.varies || status === 'ended' ? [] : [amount]),
        ...(status === 'active' ? [pause] : []),
        ...(status === 'paused' ? [resume] : []),
      ]}
      more={[
        ...(status === 'ended'
          ? []
          : [{ key: 'end', label: 'إنهاء', icon: 'flag' as const, onPress: () => onOpen('end') }]),
        { key: 'delete', label: 'حذف', icon: 'trash-bin-trash', danger: true, onPress: remove },
      ]}
    />
  )
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16 },
  summary: { gap: 6 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
})

/** The runs that should have been paid by now, each with a button that records it. */
import { router } from 'expo-router'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'

import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { ScheduleOccurrence } from '@/core/expenses/occurrences'
import { oneTap, runTitle, runWhen } from '@/core/expenses/runWords'
import type { ById } from '@/core/records/lists'
import { formatMoney } from '@/core/values/money'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import type { CashDrawer } from '@/features/till/shift/useCashDrawer'
import { useSettings } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { PanelHead } from '@/ui/panels/Panel'
import { useMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { type PaidRun, payRun } from './payRun'

type Run = ScheduleOccurrence

type DueListProps = {
  due: readonly Run[]
  schedules: ById<ExpenseSchedule>
  /** Where the cash of a single tap comes from. */
  drawer: CashDrawer
  /** Opens the form that records it. */
  onOpen: (run: Run) => void
  /**
   * Called only when a payment came back with a result. A refused one has been told to the user by
   * then and does not reach the parent.
   */
  onPaid: (paid: PaidRun) => void
  onSkip: (run: Run) => void
  /** Changes the amount of this run alone. */
  onOneOff: (run: Run) => void
  onRecordAll: () => void
}

/**
 * The key of a run is joined to its schedule's id, because the list mixes runs of several
 * schedules and two of them may carry the same run key. A run with key k of the schedule line
 * gives line|k. The list of upcoming runs uses it too.
 */
export const runKey = ({ scheduleId, key }: Run) => `${scheduleId}|${key}`

/**
 * Pushes a page and does not replace the present one, so the way back leads to where the press was
 * made.
 */
export function openSchedule(id: string): void {
  router.push({ pathname: '/expenses/schedule/[id]', params: { id } })
}

/**
 * Lays out one row for each due run and passes what is pressed up to the parent; the only write
 * started from here is the single tap in DueRow. The hooks stand before the return for an empty
 * list, since React needs them called in the same order on every render.
 */
export function DueList(props: DueListProps) {
  const { due, schedules, drawer, onOpen, onPaid, onSkip, onOneOff, onRecordAll } = props
  const { c } = useTheme()
  const menu = useMenu()
  if (due.length === 0) return null

  // The choices are put together when the menu is opened, for the run that was pressed. A run
  // whose amount varies has no planned amount to change, so that choice is left out, and a run
  // whose schedule is not found cannot offer to open it.
  const openMenu = (run: Run) => {
    const schedule = schedules.get(run.scheduleId)
    const items: MenuChoice[] = [
      { key: 'skip', label: 'تخطَّ هذا الموعد', onPress: () => onSkip(run) },
      ...(run.varies
        ? []
        : [{ key: 'amount', label: 'غيّر مبلغ هذا الموعد فقط', onPress: () => onOneOff(run) }]),
      ...(schedule
        ? [{ key: 'open', label: 'افتح المصروف الدوري', onPress: () => openSchedule(schedule.id) }]
        : []),
    ]
    // The title is undefined where the schedule is not found, as the rhythm that runTitle needs is
    // then unknown.
    menu.open({ items, title: schedule && runTitle(run, schedule.every) })
  }

  // Recording all at once is offered from two runs on; for one run the button of its row does the
  // same work. The drawer field appears only if there is a drawer to offer, and its choice holds
  // for each row below, not for one run.
  return (
    <Card style={[styles.card, { borderColor: c.debt }]}>
      <PanelHead
        title="مستحقة"
        action={due.length > 1 ? { label: `سجّل الكل (${due.length})`, onPress: onRecordAll } : undefined}
      />
      {drawer.offered.length > 0 && (
        <View style={styles.drawer}>
          <CashDrawerField drawer={drawer} />
        </View>
      )}
      {due.map((run) => (
        <DueRow
          key={runKey(run)}
          occ={run}
          schedule={schedules.get(run.scheduleId)}
          drawerOf={drawer.drawerOf}
          onOpen={() => onOpen(run)}
          onPaid={onPaid}
          onMore={() => openMenu(run)}
        />
      ))}
      {menu.sheet}
    </Card>
  )
}

type DueRowProps = {
  occ: Run
  schedule: ExpenseSchedule | undefined
  /**
   * Passed on to payRun with a single tap. Undefined means that no drawer was chosen.
   */
  drawerOf: string | undefined
  onOpen: () => void
  onPaid: (paid: PaidRun) => void
  onMore: () => void
}

/**
 * One due run with two ways to act on it. The words open the form in any case, while the button
 * pays at once or opens the same form, depending on the schedule.
 */
function DueRow({ occ, schedule, drawerOf, onOpen, onPaid, onMore }: DueRowProps) {
  const { c } = useTheme()
  const { decimals, dateFormat } = useSettings()
  // The flag is held for each row on its own, so a payment that is under way disables the button
  // of its row and leaves the other rows usable.
  const { isBusy, run } = useOneAtATime()
  const title = schedule ? runTitle(occ, schedule.every) : occ.name
  // Falsy as well when the schedule is not found. The button then calls onOpen, and pay is not
  // reached.
  const paysAtOnce = schedule && oneTap(schedule)
  const pay = () =>
    run(async () => {
      // Undefined means either that there is no schedule or that payRun was refused and has
      // already shown why, so nothing more is said here.
      const paid = schedule && (await payRun(occ, schedule, drawerOf))
      if (paid) onPaid(paid)
    })
  const label = paysAtOnce ? 'دفعت' : 'سجّل المبلغ'
  // The filled look marks the button that writes straight away, the outlined one the button that
  // only opens the form. The text colour below follows the same condition, or it would not stand
  // out from its background.
  const look = paysAtOnce
    ? { backgroundColor: c.accent, borderColor: c.accent }
    : { backgroundColor: c.card, borderColor: c.accentFg }

  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <Pressable role="button" aria-label={title} onPress={onOpen} style={styles.words}>
        <Text bold numberOfLines={1}>
          {title}
        </Text>
        <Muted size={12} tone={c.debt} numberOfLines={1}>
          {runWhen(occ, dateFormat) + (occ.locked ? ' · فترة مقفلة' : '')}
        </Muted>
        {occ.varies ? (
          <Muted size={13}>يتغيّر</Muted>
        ) : (
          <Num bold tone={c.debt}>
            {formatMoney(occ.amount, decimals)}
          </Num>
        )}
      </Pressable>
      <Pressable
        role="button"
        aria-label={`${label} ${title}`}
        aria-busy={isBusy}
        disabled={isBusy}
        onPress={paysAtOnce ? pay : onOpen}
        style={({ pressed }) => [styles.pay, look, pressed && styles.pressed]}
      >
        {isBusy ? (
          <ActivityIndicator aria-hidden color={c.accentInk} />
        ) : (
          <Text bold size={13} tone={paysAtOnce ? c.accentInk : c.accentFg}>
            {label}
          </Text>
        )}
      </Pressable>
      <IconButton label="خيارات الموعد" onPress={onMore}>
        <LineIcon name="more" size={20} stroke={3} color={c.inkSoft} />
      </IconButton>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden', borderWidth: 1 },
  drawer: { paddingHorizontal: 14, paddingBottom: 10 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1, minHeight: TOUCH_TARGET, justifyContent: 'center' },
  pay: {
    minWidth: 76,
    minHeight: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 12,
  },
  pressed: { opacity: 0.6 },
})

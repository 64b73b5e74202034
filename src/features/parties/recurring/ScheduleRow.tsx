/*
 * Draws one recurring invoice of a customer: rhythm, amount, goods, state and next run, with links
 * to act on it. Store hooks supply the lease, the last invoice and the closing day, and these
 * decide which chips, warnings and links appear. Pausing, resuming, deleting and undoing go
 * straight from the links to the books, while editing is left to the caller's `onEdit`. A refusal
 * of any of these writes ends in an alert, since the row keeps no error state.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { deleteRecurring, restoreRecurring, setRecurringActive } from '@/books/sales/recurringInvoices'
import { heldRunHint, nextRunLabel, type RecurringInvoice, runProblem } from '@/core/sales/recurring'
import { describeCadence } from '@/core/sales/rhythm'
import type { MoneyAmount } from '@/core/values/money'
import { openLease } from '@/features/rentals/rentalPages'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { showAlert } from '@/platform/device/alerts'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { Hint } from '@/ui/forms/Hint'
import { TextLink } from '@/ui/forms/TextLink'
import { alertRefusal } from '@/ui/notices/refusals'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ScheduleRowProps = {
  schedule: RecurringInvoice
  /** What its next invoice comes to. Absent while the books load. */
  total: MoneyAmount | undefined
  /** Absent for a member who may not change it. */
  onEdit: (() => void) | undefined
}

export function ScheduleRow({ schedule, total, onEdit }: ScheduleRowProps) {
  // A schedule counts as rent when a lease is stored under the schedule's own id, so the two must
  // go on sharing it.
  const { c } = useTheme()
  // The rent of a lease is set up on the lease, and only shown here.
  const isRent = Boolean(useRecord('leases', schedule.id))
  const { closeAccounts } = useCapabilities()
  const closedThrough = useSetting('booksClosedThrough')
  const { id, active, lines, lastInvoiceId } = schedule
  // The id can outlive its invoice. The link therefore hangs on the record found, and disappears
  // once that invoice is deleted.
  const lastInvoice = useRecord('invoices', lastInvoiceId)
  // A paused schedule and a rent get no problem, so the warning chip, its text and the hint stay
  // away together.
  const problem = active && !isRent ? runProblem(schedule, closedThrough) : null
  // Rent is ruled out even where `onEdit` is given; otherwise it could be paused or deleted here,
  // apart from its lease.
  const mayChange = !isRent && onEdit !== undefined
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <Text bold grow>
          {describeCadence(schedule)}
        </Text>
        {total !== undefined && <Amount value={total} />}
      </View>
      <Muted size={12.5}>{lines.map(({ name }) => name).join('، ')}</Muted>
      <View style={styles.line}>
        {isRent && <Chip tone="accent">من عقد الإيجار</Chip>}
        {!active && <Chip>{isRent ? 'انتهت فواتيره' : 'متوقفة'}</Chip>}
        {problem && <Chip tone="warn">لن تُنشأ</Chip>}
        <Muted size={12.5} grow>
          {nextRunWords(schedule, isRent)}
        </Muted>
      </View>
      {problem && (
        <>
          <Text size={12.5} tone={c.warn}>
            {problem}
          </Text>
          <Hint>{heldRunHint(schedule)}</Hint>
        </>
      )}
      <View style={styles.links}>
        {lastInvoice && (
          <TextLink label="آخر فاتورة" onPress={() => router.push(invoiceHref(lastInvoice.id))} />
        )}
        {isRent && closeAccounts && <TextLink label="افتح العقد" onPress={() => openLease(id)} />}
        {mayChange && (
          <>
            <TextLink label={active ? 'إيقاف' : 'استئناف'} onPress={() => turn(id, !active)} />
            <TextLink label="تعديل" onPress={onEdit} />
            <TextLink label="حذف" tone="debt" onPress={() => askToDelete(id)} />
          </>
        )}
      </View>
    </View>
  )
}

/**
 * An active schedule, rent or not, gets the label of its next run. Only a stopped one is told
 * apart: a rent has no invoices left, any other waits to be resumed.
 */
function nextRunWords(schedule: RecurringInvoice, isRent: boolean): string {
  if (schedule.active) return nextRunLabel(schedule)
  return isRent ? 'لا فواتير إيجار باقية على هذا العقد' : 'لا تُنشأ فواتير حتى الاستئناف'
}

/**
 * `active` is the state wanted, not the present one: the link on a running schedule passes false.
 */
const turn = (id: string, active: boolean) => setRecurringActive(id, active).catch(alertRefusal)

/**
 * Nothing is deleted until the second button is pressed; cancelling leaves the schedule untouched.
 */
function askToDelete(id: string): void {
  showAlert({
    title: 'حذف الفوترة الدورية؟',
    message: 'الفواتير التي أُنشئت من قبل تبقى في الدفتر.',
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'حذف', style: 'destructive', onPress: () => remove(id) },
    ],
  })
}

async function remove(id: string): Promise<void> {
  try {
    // What comes back is held by the undo button below, which needs it to restore the schedule.
    // Without it there is nothing to offer, so no notice follows.
    const deleted = await deleteRecurring(id)
    if (!deleted) return
    showAlert({
      title: 'حُذفت',
      message: 'أعدها إن كان خطأ.',
      buttons: [
        { text: 'تم', style: 'cancel' },
        { text: 'تراجع', onPress: () => restoreRecurring(deleted).catch(alertRefusal) },
      ],
    })
  } catch (error) {
    // Catches a failed deletion. Undo is pressed long after this block has ended, so it carries a
    // catch of its own.
    alertRefusal(error, 'تعذّر الحذف')
  }
}

const styles = StyleSheet.create({
  row: { gap: 6, paddingHorizontal: 14, paddingVertical: 12, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  links: { flexDirection: 'row', flexWrap: 'wrap', gap: 20, marginTop: 4 },
})

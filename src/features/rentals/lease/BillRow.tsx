/*
 * Draws one rent bill as a pressable row, with words and colours derived from the bill's flags and
 * what remains of it.
 */
import type { LeaseBill } from '@/core/rentals/rentFigures'
import { rentDaysIn } from '@/core/rentals/rentPeriods'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDayShort } from '@/core/values/days'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** A rent bill by the days that it is for, and whether they are paid. */
export function BillRow({ bill, onOpen }: { bill: LeaseBill; onOpen: () => void }) {
  const { c } = useTheme()
  const { invoice, remaining, isVoided, late, daysLate } = bill
  // Less than zero counts as paid too.
  const isPaid = remaining <= 0
  // The order matters: a voided bill is called voided even if nothing remains, and lateness is
  // told only for an unpaid one.
  const status = isVoided
    ? 'ملغاة'
    : isPaid
      ? 'مدفوعة'
      : late
        ? `متأخرة ${counted(daysLate, NOUNS.day)}`
        : 'مستحقة'
  // The invoice's date stands in when the first item gives no rent days.
  return (
    <PanelRow
      title={rentDaysIn(invoice.items[0]?.name ?? '') ?? formatDayShort(invoice.date)}
      subtitle={`${status} · فاتورة رقم ${invoice.number}`}
      subtitleColor={isVoided ? c.muted : isPaid ? c.paid : late ? c.debt : c.muted}
      trailing={<Amount value={invoice.total} tone={isPaid ? c.muted : c.ink} />}
      onPress={onOpen}
    />
  )
}

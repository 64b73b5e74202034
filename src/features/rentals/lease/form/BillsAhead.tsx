/*
 * Words a forecast of the first bills from what is typed in the form. The input goes through
 * firstBills, and heldRentProblem then decides between a warning and the forecast.
 */
import { heldRentProblem } from '@/core/rentals/rentPeriods'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { firstBills } from './firstBills'
import type { LeaseEditing } from './useLeaseForm'

/** Says before a lease is saved which rent it will ask for. */
export function BillsAhead({ lease, input, today }: LeaseEditing) {
  const written = useMoneyText()
  const dateFormat = useSetting('dateFormat')
  const closedThrough = useSetting('booksClosedThrough')
  const { c } = useTheme()
  // Silent for an existing lease, for no rent, and for a term that does not end after its start.
  // It stands below the hooks, which must run on each render.
  if (lease || input.rent <= 0 || input.endOn <= input.startOn) return null

  const { due, first, dueAmount, next } = firstBills(input, today)
  const problem = heldRentProblem(first, today, closedThrough)
  // A problem replaces the forecast, which would otherwise promise bills that are held back.
  if (problem) {
    return (
      <Muted align="center" tone={c.warn}>
        {`${problem} اختر أول فاتورة بعدها، أو افتح الفترة من «بداية الدفاتر وإقفالها».`}
      </Muted>
    )
  }
  const now =
    due > 0 && `حان موعد ${counted(due, NOUNS.invoice)} بمبلغ ${written(dueAmount)}، وتصدر بعد الحفظ.`
  // With two bills due, both sentences appear and the second speaks of the following bill. With
  // none due, it speaks of the first.
  const word = due > 0 ? 'والتالية' : 'تصدر أول فاتورة إيجار'
  const later = next && `${word} في ${formatDay(next.start, dateFormat)} بمبلغ ${written(next.amount)}.`
  return <Muted align="center">{[now, later].filter(Boolean).join(' ')}</Muted>
}

/*
 * Writes the terms of a lease as a list of fact lines, with the rent in force on the day it is
 * given. The dates and amounts are formatted by the business settings, and the next bill and the
 * late rent are taken from the view as they are.
 */
import type { FactLine } from '@/core/parties/facts'
import { everyLabel, leaseLastDay } from '@/core/rentals/leases'
import { DEFAULT_GRACE_DAYS, rentOn } from '@/core/rentals/rentPeriods'
import type { BusinessSettings } from '@/core/settings/settings'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { moneyLine, textLine } from '@/features/rentals/leaseFacts'
import type { LeaseView } from '@/store/views/rentals'

/** What was agreed, at today's rent. */
export function leaseTerms(
  { lease, title, late, next }: LeaseView,
  today: IsoDay,
  settings: BusinessSettings,
): FactLine[] {
  const { decimals, currencySymbol, dateFormat } = settings
  const written = (day: IsoDay) => formatDay(day, dateFormat)
  // A monthly figure. The line for each payment multiplies it by the months between payments:
  // 500_000 paid every 3 months gives 1_500_000.
  const rent = rentOn(lease, today)
  // Stays undefined when no bill is to come, and the words for that stand in below. The amount is
  // the period's own, not worked out from `rent`.
  const nextBill =
    next && `${written(next.start)} · ${formatMoneyWithSymbol(next.amount, decimals, currencySymbol)}`
  // An agreed grace of 0 days is kept, since `??` falls back on the default just for an absent
  // one. The late rent is marked as debt above zero, and the last line appears once the lease was
  // ended.
  return [
    textLine('المستأجر', lease.customerName),
    textLine('الوحدة', title),
    textLine('المدة', `${written(lease.startOn)} إلى ${written(leaseLastDay(lease))}`),
    moneyLine('الإيجار الشهري', rent, settings),
    textLine('موعد الدفع', everyLabel(lease.every)),
    moneyLine('الإيجار كل مرة', rent * lease.every, settings),
    textLine('مهلة السداد', counted(lease.graceDays ?? DEFAULT_GRACE_DAYS, NOUNS.day)),
    textLine('الزيادة السنوية', lease.increasePct ? `${lease.increasePct}%` : 'بدون زيادة'),
    textLine('الفاتورة القادمة', nextBill ?? 'لا فواتير إيجار باقية'),
    { ...moneyLine('الإيجار المتأخر', late, settings), tone: late > 0 ? 'debt' : undefined },
    ...(lease.endedOn ? [textLine('تاريخ الإنهاء', written(lease.endedOn))] : []),
  ]
}

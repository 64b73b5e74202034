/** A day's verdict in words. */
import type { AttendanceDay, DayStatus } from './deriveDay'

/**
 * The Record type makes a new status without a label fail to compile.
 */
export const DAY_STATUS_LABEL: Readonly<Record<DayStatus, string>> = {
  present: 'حاضر',
  absent: 'غائب',
  missingPunch: 'بصمة ناقصة',
  notYetIn: 'لم يبصم بعد',
  rest: 'راحة',
  holiday: 'عطلة رسمية',
  excused: 'إذن',
  mission: 'مهمة عمل',
  unscheduled: 'بلا جدول',
  notEmployed: 'خارج مدة العمل',
  upcoming: 'لم يأتِ بعد',
}

/** Unlike other counted words, these keep one form for every number above ten. */
export function minutesPhrase(minutes: number): string {
  // One and two are words of their own without a digit. From 3 to 10 the plural follows the
  // number, so 10 gives "10 دقائق" and 12 gives "12 دقيقة".
  if (minutes === 1) return 'دقيقة'
  if (minutes === 2) return 'دقيقتين'
  return minutes <= 10 ? `${minutes} دقائق` : `${minutes} دقيقة`
}

type Judged = Pick<AttendanceDay, 'status' | 'lateMin' | 'earlyMin' | 'atWork' | 'holiday'>

export function dayLabel({ status, lateMin, earlyMin, atWork, holiday }: Judged): string {
  // A holiday without a name falls through to the general label.
  if (status === 'holiday' && holiday) return `عطلة: ${holiday}`
  if (status !== 'present') return DAY_STATUS_LABEL[status]
  const late = lateMin > 0 && `متأخر ${minutesPhrase(lateMin)}`
  const early = earlyMin > 0 && `خرج مبكرًا ${minutesPhrase(earlyMin)}`
  if (late && early) return `${late}، و${early}`
  // Lateness or early leaving hides that he is still at work; only an otherwise faultless day says
  // so.
  return late || early || (atWork ? 'في العمل' : DAY_STATUS_LABEL.present)
}

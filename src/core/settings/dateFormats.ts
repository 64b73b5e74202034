/** The ways of writing a day that a business may choose from. */
import { type DateFormat, formatDay } from '@/core/values/days'

/** No month has the number 25, so nobody can mistake which part is the day. */
const SAMPLE_DAY = '2026-03-25'

const named = (value: DateFormat, label: string) => ({ value, label, sample: formatDay(SAMPLE_DAY, value) })

export const DATE_FORMATS = [
  named('dmy-slash', 'يوم/شهر/سنة'),
  named('dmy-dash', 'يوم-شهر-سنة'),
  named('dmy-dot', 'يوم.شهر.سنة'),
  named('ymd-dash', 'السنة أولًا'),
  named('long', 'باسم الشهر'),
] as const

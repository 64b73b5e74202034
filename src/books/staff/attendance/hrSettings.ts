/** The rules of attendance that hold for the whole business: holidays, Ramadan, and what overtime pays. */
import { saveSettings } from '@/books/frame/settings'
import { inTurn } from '@/books/frame/turns'
import { cleanName } from '@/core/records/record'
import { type Holiday, holidaysProblem, type RamadanHours } from '@/core/staff/holidays'
import type { HrRules } from '@/core/staff/hrFile'
import { isHm } from '@/core/staff/tripoliClock'
import { hasDayShape } from '@/core/values/days'
import { isFiniteNumber } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

type ByYear<Entry> = Readonly<Record<string, Entry | undefined>>

/** A field, or a year, that is named without a value is cleared. What is not named stays. */
export type HrRulesPatch = Omit<HrRules, 'holidays' | 'ramadan'> & {
  readonly holidays?: ByYear<readonly Holiday[]>
  readonly ramadan?: ByYear<RamadanHours>
}

/**
 * The keys decide which fields are held to the range below, the values how the refusal names them.
 */
const RATE_LABEL = { overtimeRate: 'أجر الساعة الإضافية', restDayRate: 'أجر يوم الراحة والعطلة' } as const

export function saveHrSettings(changes: HrRulesPatch): Promise<void> {
  return inTurn(async () => {
    requireUid()
    for (const [field, label] of Object.entries(RATE_LABEL)) {
      const rate = changes[field as keyof typeof RATE_LABEL]
      // Undefined passes, because it clears the rate. Both ends are allowed: 1 and 5 pass, 6 and
      // NaN do not.
      if (rate !== undefined && !(isFiniteNumber(rate) && rate >= 1 && rate <= 5)) {
        throw new LedgerRefusal(`${label} بين 1 و5 أضعاف أجر الساعة.`)
      }
    }
    const { defaultScheduleId, holidays, ramadan } = changes
    // An empty id skips the lookup and becomes undefined below, which clears the default.
    if (defaultScheduleId && !storedRow('schedules', defaultScheduleId)) {
      throw new LedgerRefusal('جدول الدوام هذا غير موجود.')
    }

    // A cleaned value replaces the one in `changes` only where the caller named the field; a key
    // added for an unnamed field would clear it. The default is tested with `in`, as it may be
    // named with undefined.
    const hr = {
      ...changes,
      ...('defaultScheduleId' in changes && { defaultScheduleId: defaultScheduleId || undefined }),
      ...(holidays && { holidays: eachYear(holidays, cleanHolidays) }),
      ...(ramadan && { ramadan: eachYear(ramadan, cleanRamadan) }),
    }
    // An empty patch writes nothing.
    if (Object.keys(hr).length > 0) await saveSettings({ hr })
  })
}

/**
 * A year without an entry keeps its key, so `{ 2024: undefined }` comes out unchanged and still
 * clears 2024 when saved.
 */
function eachYear<Entry>(byYear: ByYear<Entry>, clean: (entry: Entry) => Entry): ByYear<Entry> {
  const cleaned = Object.entries(byYear).map(([year, entry]) => {
    // Just four digits will do: '999' is refused.
    if (!/^\d{4}$/.test(year)) throw new LedgerRefusal('السنة غير صحيحة.')
    return [year, entry && clean(entry)]
  })
  return Object.fromEntries(cleaned)
}

function cleanHolidays(holidays: readonly Holiday[]): readonly Holiday[] {
  // The list is judged as it was given, before names are cleaned.
  refuseIf(holidaysProblem(holidays))
  // A holiday of one day is stored without `to`: from and to both on 2025-03-30 leave only `from`.
  return holidays.map(({ from, to, name }) => ({
    from,
    ...(to && to !== from && { to }),
    name: cleanName(name),
  }))
}

function cleanRamadan({ from, to, periods }: RamadanHours): RamadanHours {
  // Days written as year, month, day sort as text, so `<` compares them in time once their shape
  // is known.
  if (!hasDayShape(from) || !hasDayShape(to) || to < from) throw new LedgerRefusal('اختر أول رمضان وآخره.')
  // Times are padded before start and end are compared, so '9:00' to '09:00' is seen as empty and
  // dropped. An end before the start, as in 21:00 to 01:00, is kept.
  const hours = periods
    .filter(({ start, end }) => isHm(start) && isHm(end))
    .map(({ start, end }) => ({ start: start.trim().padStart(5, '0'), end: end.trim().padStart(5, '0') }))
    .filter(({ start, end }) => start !== end)
  // Counted after the dropping: three rows pass if one was empty, and a list with no usable row is
  // refused.
  if (hours.length < 1 || hours.length > 2) {
    throw new LedgerRefusal('اكتب دوام رمضان: فترة أو فترتان، مثل 10:00 إلى 15:00.')
  }
  return { from, to, periods: hours }
}

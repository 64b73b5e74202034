import type { IsoDay } from '@/core/values/days'
import { usePeriodLock } from '@/store/views/settings'
import { Hint } from './Hint'

/** The way on for a document whose day is closed. `storedOn` is its day in the books, and only reopening helps there. */
export function ClosedDayHint({ date, storedOn }: { date: IsoDay; storedOn: IsoDay | undefined }) {
  const isStoredClosed = usePeriodLock(storedOn) !== undefined
  const isClosed = usePeriodLock(date) !== undefined
  if (!isClosed && !isStoredClosed) return null
  const place = 'من «بداية الدفاتر وإقفالها»'
  return (
    <Hint>
      {isStoredClosed
        ? `للتعديل افتح الفترة ${place}.`
        : `اختر تاريخًا بعد الفترة المقفلة، أو افتحها ${place}.`}
    </Hint>
  )
}

/*
 * Joins paying wages to the tap that records it: a row's totals go in, the payment is written, and
 * a message with its undo comes out.
 */
import { payLabour, unpayLabour, type WagePayment } from '@/books/projects/labour/wages'
import type { WorkerTotals } from '@/core/projects/site/labour'
import { useRecordedTap } from '@/features/projects/daybook/useRecordedTap'
import { useMoneyText } from '@/store/views/moneyText'

/** Pays a worker all that his row says he is owed. `key` names that row's button. */
export function useWagePayment(from: Omit<WagePayment, 'workerName' | 'days'>, onPaid?: () => void) {
  const written = useMoneyText()
  const { record, ...tap } = useRecordedTap('تعذّر الدفع. حاول مجددًا.')

  const pay = ({ workerName, unpaid, unpaidDays: days }: WorkerTotals, key: string) =>
    record(key, async () => {
      // Pays exactly the unpaid days that the row listed.
      const id = await payLabour({ ...from, workerName, days })
      // Runs only after the payment succeeded, so a failed one keeps the chosen drawer.
      onPaid?.()
      return {
        id,
        message: `سُجّل دفع ${written(unpaid)} إلى ${workerName}`,
        undo: () => unpayLabour(id),
      }
    })

  return { ...tap, pay }
}

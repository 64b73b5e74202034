/*
 * Asks, after the cost of a product was saved, whether its earlier sales without a cost had that
 * cost as well. It reads the store once, plans the change to learn its size, and shows a question
 * only if there is something to write. Nothing is written until the member agrees, and a failure
 * then ends in an alert.
 */
import { haveArrived } from '@/books/frame/arrival'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import type { RecordId } from '@/core/records/record'
import { type BackfillCount, planCostBackfill } from '@/core/reports/costBackfill'
import { shouldCost } from '@/core/reports/costCoverage'
import { holds } from '@/core/team/capabilities'
import { counted, NOUNS } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { showAlert } from '@/platform/device/alerts'
import { getData, storedRow } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { useCostScope } from '@/store/views/takings'
import { alertRefusal } from '@/ui/notices/refusals'

/** Once the cost of a product is saved: whether what was sold without any had cost that, too. */
export function askForPastSales(productId: RecordId, written: (cost: MoneyAmount) => string): void {
  // A product that is gone gives no name, which ends the function at the next check.
  const { name, costPrice: cost = 0 } = storedRow('catalog', productId) ?? {}
  const mayApply = holds(getCapabilities(), ['seeReports', 'seeCost', 'manageCatalogue'])
  // Until the invoices have arrived, the plan would count too few of them.
  if (!name || cost <= 0 || !mayApply || !haveArrived('invoices')) return
  const { invoices, settings } = getData()
  const past = planCostBackfill(invoices, productId, cost, settings?.booksClosedThrough)
  // A service may have cost nothing then.
  if (past.writes.length === 0 || !shouldCost(productId, useCostScope.read())) return
  showAlert({
    title: `كانت تكلفته ${written(cost)} في مبيعاته السابقة أيضًا؟`,
    message: changeOfPast(name, past),
    buttons: [
      { text: 'لا', style: 'cancel' },
      {
        text: 'نعم، طبّق التكلفة',
        // Nobody awaits the write started by the tap, so its rejection has to be caught here.
        onPress: () => applyCostToPastSales(productId, cost).catch(alertNotApplied),
      },
    ],
  })
}

export const alertNotApplied = (error: unknown): void =>
  alertRefusal(error, 'تعذّر الحفظ', 'تعذّر تطبيق التكلفة، حاول مجددًا.')

export function changeOfPast(
  name: string,
  { lines, locked }: Pick<BackfillCount, 'lines' | 'locked'>,
): string {
  // With nothing locked this is empty, and the sentence closes without mentioning a locked period.
  const closed = locked > 0 ? `، وتبقى ${counted(locked, NOUNS.invoice)} في فترة مقفلة دون تغيير` : ''
  return `${name}: تُكتب التكلفة على ${counted(lines, NOUNS.line)} بيعت بلا تكلفة، فيتغيّر ربح تلك الأيام في التقارير وقائمة الدخل. الأسطر التي لها تكلفة تبقى كما هي${closed}.`
}

/*
 * Finds the customer's ledger and shows his page, or a plain one in its place. A `null` ledger
 * means that he does not exist and is said so, while `undefined` gives the title with no such
 * claim.
 */
import type { RecordId } from '@/core/records/record'
import { useCustomerLedger } from '@/store/views/parties'
import { useWords } from '@/store/views/settings'
import { StatePage } from '@/ui/page/StatePage'
import { type CustomerOpening, CustomerPage } from './CustomerPage'

export function CustomerScreen({ id, opening }: { id: RecordId; opening: CustomerOpening }) {
  const ledger = useCustomerLedger(id)
  const { customer } = useWords()
  if (ledger) return <CustomerPage ledger={ledger} opening={opening} />
  const gone = { icon: 'zoom', title: `هذا ال${customer} غير موجود`, body: 'ربما حُذف من جهاز آخر.' } as const
  return <StatePage title={`حساب ال${customer}`} empty={ledger === null ? gone : undefined} />
}

/*
 * Chooses what a member finds at a supplier's account: the locked state without the manageExpenses
 * right, a state page while there is no ledger, and SupplierPage once there is one.
 */
import type { RecordId } from '@/core/records/record'
import { useCapabilities } from '@/store/team/capabilities'
import { useSupplierLedger } from '@/store/views/parties'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { type SupplierOpening, SupplierPage } from './SupplierPage'
import { SUPPLIER_LOCKED } from './supplierLocked'

const GONE = { icon: 'zoom', title: 'هذا المورّد غير موجود', body: 'ربما حُذف الحساب من جهاز آخر.' } as const

export function SupplierScreen({ id, opening }: { id: RecordId; opening: SupplierOpening }) {
  const { manageExpenses } = useCapabilities()
  const ledger = useUntilLeft(id, useSupplierLedger(id))
  // Comes before the look at the ledger, so a member without the right is told of the lock and not
  // that the account is gone.
  if (!manageExpenses) return <StatePage title="المورّد" empty={SUPPLIER_LOCKED} />
  // Only null counts as gone. An undefined ledger gets the page without an empty state, so GONE
  // does not show too early.
  if (!ledger) return <StatePage title="المورّد" empty={ledger === null ? GONE : undefined} />
  return <SupplierPage ledger={ledger} opening={opening} />
}

import type { RecordId } from '@/core/records/record'
import { useCapabilities } from '@/store/team/capabilities'
import { useSupplierLedger } from '@/store/views/parties'
import { StatePage } from '@/ui/page/StatePage'
import { type SupplierOpening, SupplierPage } from './SupplierPage'

const LOCKED = {
  icon: 'lock',
  title: 'حساب المورّد لصاحب النشاط',
  body: 'حسابك يسجّل البيع، ولا يرى مشتريات المحل ولا ما عليه للمورّدين.',
} as const

const GONE = { icon: 'zoom', title: 'هذا المورّد غير موجود', body: 'ربما حُذف الحساب من جهاز آخر.' } as const

export function SupplierScreen({ id, opening }: { id: RecordId; opening: SupplierOpening }) {
  const { manageExpenses } = useCapabilities()
  const ledger = useSupplierLedger(id)
  if (!manageExpenses) return <StatePage title="المورّد" empty={LOCKED} />
  if (!ledger) return <StatePage title="المورّد" empty={ledger === null ? GONE : undefined} />
  return <SupplierPage ledger={ledger} opening={opening} />
}

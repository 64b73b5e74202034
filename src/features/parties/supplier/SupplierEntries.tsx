/*
 * Decides which actions the account of a supplier offers and sorts them into a main button, tiles
 * and a longer menu. Some come from the action menu that his row also uses, picked out by key, and
 * the rest are made here. Whatever is made here and writes to the account depends on mayWrite. An
 * action that is not allowed is an empty list, so spreading it adds nothing.
 */
import { router } from 'expo-router'
import { type ForeignPayable, fxResidues } from '@/core/parties/foreignPayables'
import { useSupplierActions } from '@/features/parties/useSupplierActions'
import { sendBack, useSeesReturns } from '@/features/purchases/returns/sendBack'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import type { SupplierLedger, SupplierSheet } from './SupplierPage'

type SupplierEntriesProps = {
  ledger: SupplierLedger
  payables: readonly ForeignPayable[]
  onOpen: (sheet: SupplierSheet) => void
}

/** What can be written on his account, and where it is read. The rest of what his row offers is in the menu. */
export function SupplierEntries({ ledger, payables, onOpen }: SupplierEntriesProps) {
  const { supplier, owed } = ledger
  const { managePayments } = useCapabilities()
  const mayWrite = useViewAs() === null
  // The callback is for a finished deletion and leaves the page for the list of suppliers.
  const menu = useSupplierActions()(supplier, owed, () => router.dismissTo('/suppliers')).menu ?? []
  // A key that the menu lacks gives an empty list, so the menu's own conditions carry over without
  // being asked again.
  const offered = (key: string) => menu.filter((action) => action.key === key)

  // The sheet's name is also the action's key, so one sheet should not be offered twice in the
  // same group.
  const opens = (sheet: SupplierSheet, label: string, icon: PageAction['icon']): PageAction => ({
    key: sheet,
    label,
    icon,
    onPress: () => onOpen(sheet),
  })
  const bill = mayWrite ? [opens('bill', 'فاتورة منه', 'bill-list')] : []
  // A refund makes sense only when the supplier holds money of the business, which is a negative
  // balance: it is offered at -20, but not at 0 or 20.
  const refund = mayWrite && managePayments && owed < 0 ? [opens('refund', 'ردّ لنا مبلغًا', 'hand-money')] : []
  const corrections = mayWrite
    ? [opens('opening', 'الرصيد السابق', 'flag'), opens('adjust', 'تسوية الحساب', 'scale')]
    : []
  // Offered only while some home money is left over from a foreign debt, since the sheet would
  // otherwise have nothing to split.
  const difference =
    mayWrite && fxResidues(payables).length > 0 ? [opens('fx', 'فرق صرف', 'round-transfer-horizontal')] : []

  // The hook stands first in the condition. Behind mayWrite it would be skipped on some renders,
  // and React does not allow that.
  const returns = useSeesReturns() && mayWrite ? [returningGoods(supplier.id)] : []
  // Copied before it is marked as dangerous, so the menu's own action is not changed.
  const deletion = offered('delete').map((action) => ({ ...action, danger: true }))

  return (
    <ProjectActions
      primary={mayWrite && managePayments ? { label: 'تسجيل دفعة', onPress: () => onOpen('pay') } : undefined}
      tiles={[...refund, ...bill, ...difference, ...offered('statement'), openingExpenses(supplier.id)]}
      more={[...offered('call'), ...offered('whatsapp'), ...returns, ...corrections, ...deletion]}
    />
  )
}

/**
 * Only opens the list of expenses for this supplier, so it is offered even when nothing may be
 * written.
 */
function openingExpenses(supplierId: string): PageAction {
  const onPress = () => router.push({ pathname: '/expenses', params: { supplierId } })
  return { key: 'expenses', label: 'المصروفات', icon: 'wallet-money', onPress }
}

function returningGoods(supplierId: string): PageAction {
  const onPress = () => sendBack(supplierId)
  return { key: 'return', label: 'إرجاع بضاعة', icon: 'undo-left-round', onPress }
}

import { deleteTransfer } from '@/books/money/transfers'
import type { LedgerRow } from '@/core/accounting/statements/accountLedger'
import { holdsMoney } from '@/core/money/chart'
import type { MoneyTransfer } from '@/core/money/transfer'
import { storedRow } from '@/store/state/snapshot'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { confirmDelete, deleteAction } from '@/ui/rows/rowActions'
import type { RowRecord } from '@/ui/rows/rowRecord'

/** Money that feeds a custody, or a tenant's deposit, is for their own pages: some of it may be spent. */
const isOnlyMoved = ({ custodyId, from, to }: MoneyTransfer) =>
  !custodyId && holdsMoney(from) && holdsMoney(to)

/** The way back for money that was moved between two accounts. */
export function useTransferActions(): (row: LedgerRow) => RowRecord | undefined {
  const isViewing = useViewAs() !== null
  const written = useMoneyText()
  return ({ source, sourceId, label }) => {
    const transfer = source === 'transfer' && !isViewing ? storedRow('transfers', sourceId) : undefined
    if (!transfer || !isOnlyMoved(transfer)) return undefined
    const consequence = `يُحذف ${written(transfer.amount)} من حركات الحسابين، ويُحسب رصيداهما من دونه.`
    const ask = () => confirmDelete(`حذف «${label}»؟`, consequence, () => deleteTransfer(sourceId))
    const trailing = [deleteAction(ask, 'حذف التحويل')]
    return { title: label, menu: trailing, trailing }
  }
}

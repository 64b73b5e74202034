/*
 * Offers the deletion of an account entry, worded after what the entry is. The hook collects
 * capabilities, view mode and money format, and returns a function that looks the entry up in the
 * store when it is called. `deleteEntry` is handed to the confirmation and not run directly.
 */
import { deleteEntry } from '@/books/parties/deleteEntry'
import { movesByPurchaseNamed } from '@/core/accounting/boughtByAmount'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { RecordId } from '@/core/records/record'
import { mayDelete } from '@/core/trash/targets'
import { isTypedOnAccount } from '@/core/trash/typedEntries'
import { getData, storedRow } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { confirmDelete, deleteAction } from '@/ui/rows/rowActions'
import type { RowAction } from '@/ui/rows/rowRecord'

/** The way back for what was typed straight onto an account. */
export function useEntryDeletion(): (id: RecordId) => RowAction[] {
  const can = useCapabilities()
  const isViewing = useViewAs() !== null
  const written = useMoneyText()

  return (id) => {
    // While viewing as somebody else the entry counts as not found, so the check below gives an
    // empty list.
    const entry = isViewing ? undefined : storedRow('entries', id)
    if (!entry || !mayDelete(can, 'entry', entry) || !isTypedOnAccount(entry, getData())) return []
    const { question, consequence } = wordsFor(entry, written(entry.amount))
    return [deleteAction(() => confirmDelete(question, consequence, () => deleteEntry(id)))]
  }
}

/**
 * The order of the cases matters: `bounces` decides before any kind is looked at, and what passes
 * the last test on `kind` is a bill.
 */
function wordsFor({ id, kind, stockPurchase, bounces }: PartyEntry, amount: string) {
  if (bounces) {
    return {
      question: 'لم يُرجع المصرف هذا الصك؟',
      consequence: `يعود الصك مصروفًا، ويعود ${amount} إلى الحساب الذي دخله وإلى ما سدّده الزبون.`,
    }
  }
  if (kind === 'credit') {
    return { question: 'حذف هذا المبلغ؟', consequence: 'يُحسب الرصيد والمال من دون هذا القيد.' }
  }
  if (kind !== 'bill') {
    return {
      question: kind === 'fx' ? 'حذف فرق الصرف؟' : 'حذف هذه التسوية؟',
      consequence: 'يُحسب الرصيد والربح من دون هذا القيد.',
    }
  }
  // Stock moves that name this bill mean that its goods were entered too, which changes what is
  // said about the stock's value.
  const areGoodsTyped = movesByPurchaseNamed(getData().stockMoves).has(id)
  const ofGoods = areGoodsTyped ? 'وتبقى في المخزون قيمة ما زادت كميته.' : 'وتنقص معه قيمة المخزون.'
  const alongside = stockPurchase ? ofGoods : 'ويعود المبلغ إلى الربح في التقارير.'
  return { question: 'حذف هذه الفاتورة؟', consequence: `ينقص ما علينا للمورّد ${amount}، ${alongside}` }
}

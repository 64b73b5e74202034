/** What the page offers this user to do with its document. The rules and the words are those of the document's row. */
import { router } from 'expo-router'

import type { DueInvoice } from '@/core/sales/dues'
import { confirmInvoiceDeletion } from '@/features/sales/rows/invoiceCommands'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import type { RowAction } from '@/ui/rows/rowRecord'
import type { LongActions, PageSheetName } from './useInvoicePage'

type Situation = {
  /** A quote that has become a sale. */
  readonly isSold: boolean
  readonly actions: LongActions
  readonly openSheet: (sheet: PageSheetName) => void
}

type Offers = {
  /** The one step that is most likely next. */
  readonly main?: RowAction
  readonly tiles: readonly RowAction[]
  readonly mayTag: boolean
}

export function useOffers(invoice: DueInvoice, { isSold, actions, openSheet }: Situation): Offers {
  const { sell, returnSales } = useCapabilities()
  const writes = !useViewAs()
  const ofRow = new Map(useInvoiceActions()(invoice).menu?.map((action) => [action.key, action]))
  const offered = (key: string, onPress?: () => void): RowAction[] => {
    const action = ofRow.get(key)
    return action ? [{ ...action, onPress: onPress ?? action.onPress }] : []
  }

  const { id, type, customerId, isReturned } = invoice
  const convert: RowAction = {
    key: 'convert',
    label: 'تحويل إلى فاتورة',
    icon: 'bill-check',
    onPress: actions.convert,
  }
  const takeBack: RowAction = {
    key: 'return',
    label: 'إرجاع أصناف',
    icon: 'round-arrow-left-down',
    onPress: () => router.push({ pathname: '/return', params: { customerId, invoiceId: id } }),
  }
  const collect = offered('collect', () => openSheet('collect'))
  const mayTakeBack = writes && returnSales && type === 'sale' && !isReturned
  const mayConvert = writes && sell && type === 'quote' && !isSold
  // What is due on a customer's return is mostly settled on his account and not in money.
  const isMoneyDue = type !== 'return' || !customerId
  const [main] = [...(mayConvert ? [convert] : []), ...(isMoneyDue ? collect : [])]

  return {
    main,
    tiles: [
      ...(isMoneyDue ? [] : collect),
      ...offered('edit'),
      ...offered('copy'),
      ...offered('remind'),
      ...(mayTakeBack ? [takeBack] : []),
      ...offered('void', () => openSheet('void')),
      ...offered('delete', () => confirmInvoiceDeletion(id, actions.remove)),
    ],
    mayTag: writes && sell && type !== 'quote',
  }
}

/** Whether a supplier's bill is for goods to sell or for an expense, and whether that has to be asked. */
import type { Expense } from '@/core/expenses/expense'
import type { Purchase } from '@/core/purchases/purchase'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { SupplierRecord } from './parties'
import type { PartyEntry } from './partyEntry'

export type BillKind = NonNullable<SupplierRecord['billKind']>

export const BILL_KIND_QUESTION = 'بضاعة أم مصروف؟'

export const BILL_KIND_OPTIONS = [
  { value: 'goods', label: 'بضاعة للبيع', detail: 'تدخل المخزون، وتُحتسب تكلفتها عند بيعها.' },
  { value: 'expense', label: 'مصروف', detail: 'نقل أو صيانة أو خدمة، يُخصم من الربح.' },
] as const satisfies readonly { readonly value: BillKind; readonly label: string; readonly detail: string }[]

type SupplierHistory = {
  readonly entries?: Rows<PartyEntry>
  readonly purchases?: Rows<Purchase>
  readonly expenses?: Rows<Expense>
}

/** Where the business sells no goods, it is asked for whoever has sold it some all the same. */
export function asksBillKind(
  supplierId: RecordId,
  businessSellsGoods: boolean,
  history: SupplierHistory = {},
): boolean {
  return businessSellsGoods || hasSoldGoods(supplierId, history)
}

/** Money that is paid to him is then taken for the price of goods. */
export function hasSoldGoods(
  supplierId: RecordId,
  { entries, purchases, expenses }: SupplierHistory,
): boolean {
  return Boolean(
    purchases?.some((purchase) => purchase.supplierId === supplierId) ||
      entries?.some(
        ({ party, partyId, kind, stockPurchase }) =>
          stockPurchase && kind === 'bill' && party === 'supplier' && partyId === supplierId,
      ) ||
      expenses?.some((expense) => expense.stockPurchase && expense.supplierId === supplierId),
  )
}

/** Nothing where he has to choose. */
export function billKindStart(
  supplier: Pick<SupplierRecord, 'billKind'> | null | undefined,
  isAsked: boolean,
): BillKind | undefined {
  return isAsked ? supplier?.billKind : 'expense'
}

import { getSettings } from '@/books/frame/settings'
import { savePurchase } from '@/books/purchases/savePurchase'
import { type SizeRunInput, sizeRunProblem, sizeRunPurchase } from '@/core/purchases/sizeRun'
import type { RecordId } from '@/core/records/record'
import { linesLimitProblem } from '@/core/sales/totals'
import { isoDay } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

type SizeRunReceipt = Omit<SizeRunInput, 'style' | 'catalog' | 'supplier' | 'date' | 'decimals'> & {
  /** Made by the form when it opens, so that a second press receives nothing more. */
  readonly givenId?: RecordId
  readonly styleId: RecordId
  readonly supplierId?: RecordId
  /** Instead of `supplierId`: his account is opened together with the bill. */
  readonly newSupplier?: SizeRunInput['supplier']
  /** Today when absent. */
  readonly date?: SizeRunInput['date']
}

/** Goods of one style, in many sizes and colours, as one bill. Gives the purchase's id. */
export async function receiveSizeRun(receipt: SizeRunReceipt): Promise<RecordId> {
  requireUid()
  const { givenId, styleId, supplierId, newSupplier, date = isoDay(), ...input } = receipt
  const { decimals } = await getSettings()
  const style = storedRow('styles', styleId)
  if (!style) throw new LedgerRefusal('هذا الصنف غير موجود.')

  const supplier = newSupplier ?? storedRow('suppliers', supplierId ?? '')
  const note = input.note ?? `استلام بالمقاسات: ${style.name}`
  const run = { ...input, note, style, catalog: getData().catalog, date, supplier, decimals }
  refuseIf(sizeRunProblem(run))
  if (supplierId && !supplier) throw new LedgerRefusal('هذا المورّد غير موجود.')

  const purchase = sizeRunPurchase(run)
  const lines = purchase.items.map(({ name, qty, unitCost }) => ({ name, qty, unitPrice: unitCost }))
  refuseIf(linesLimitProblem(lines, purchase.total))
  return savePurchase({ ...purchase, id: givenId, isNewSupplier: Boolean(newSupplier) })
}

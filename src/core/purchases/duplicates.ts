/** Supplier's bills that may have been entered twice. Two of his numbers are two bills, however alike. */
import { entriesByParty, type PartyEntry } from '@/core/parties/partyEntry'
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { cleanRef } from '@/core/sales/duplicates'
import { compareText } from '@/core/values/arabicText'
import { daysBetween, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Purchase } from './purchase'

/** A purchase that is stored, or one that is still being drafted. */
export type PurchaseProbe = {
  readonly id?: RecordId
  readonly supplierId?: RecordId
  /** In the home currency. */
  readonly goods: MoneyAmount
  readonly date: IsoDay
  /** The supplier's number for it, as it was read or typed. */
  readonly ref?: string
}

const likenessOf = ({ supplierId, date, goods }: PurchaseProbe) =>
  supplierId && goods > 0 ? `${date} ${goods} ${supplierId}` : undefined

/**
 * The form in which the numbers of two bills are compared: "INV 77" is "inv-77". Between figures a dash stays, since
 * 1-12 is not 11-2.
 */
export function cleanBillRef(text: string | undefined): string {
  return cleanRef(text)
    .replace(/[\u2010-\u2015\u2212]/g, '-')
    .replace(/(^|\D)-+/g, '$1')
    .replace(/-+(?!\d)/g, '')
}

const byRef = groupedBy(({ supplierRef }: Purchase) => cleanBillRef(supplierRef) || undefined)

const byLikeness = groupedBy(({ supplierId, date, goodsTotal }: Purchase) =>
  likenessOf({ supplierId, date, goods: goodsTotal }),
)

/** In the order of the stored purchases. None is compared with every other. */
export function purchaseDuplicates(probe: PurchaseProbe, purchases: Rows<Purchase>): readonly Purchase[] {
  const { id, supplierId } = probe
  const ref = cleanBillRef(probe.ref)
  const likeness = likenessOf(probe)
  const ofPaper = ref ? (byRef(purchases).get(ref) ?? NO_ROWS) : NO_ROWS
  const alike = likeness ? (byLikeness(purchases).get(likeness) ?? NO_ROWS) : NO_ROWS
  return [
    ...ofPaper.filter((bill) => !supplierId || !bill.supplierId || bill.supplierId === supplierId),
    ...alike.filter(({ supplierRef }) => !ref || !cleanBillRef(supplierRef)),
  ]
    .filter((bill) => bill.id !== id)
    .sort((a, b) => compareText(a.id, b.id))
}

/** An amount is often written as the goods come, and what they are when there is time for it. */
const DAYS_APART = 3

/** Bills on the supplier's account, written by their amount alone, that may be for the goods of this purchase. */
export function billsByAmount(
  { supplierId = '', goods, date }: PurchaseProbe,
  entries: Rows<PartyEntry>,
): readonly PartyEntry[] {
  return (entriesByParty(entries).get(supplierId) ?? NO_ROWS).filter(
    (entry) =>
      entry.party === 'supplier' &&
      entry.kind === 'bill' &&
      entry.amount === goods &&
      Math.abs(daysBetween(entry.date, date)) <= DAYS_APART,
  )
}

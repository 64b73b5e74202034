/** What the bill says of goods that were on the shelf already when somebody counted it. */
import { deletedProduct } from '@/books/stock/deletedGoods'
import { sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { isFoundOn } from '@/features/stock/foundGoods'
import type { SerialEntry } from '@/features/stock/serials/serialEntries'
import { useFoundGoods } from '@/store/views/products'
import { useUnbilledUnit } from '@/store/views/serialUnits'
import { billDecimals, type PurchaseForm } from './purchaseForm'
import { boughtOn, type PurchaseFormLine } from './purchaseLine'

export const goesToSite = ({ delivery }: PurchaseForm) => delivery === 'site'

/** All that the bill brings of the goods on a line. Other lines may have the rest, with another price or expiry day. */
export const qtyBilled = ({ productId }: PurchaseFormLine, form: PurchaseForm): Quantity =>
  sumOf(form.lines, (line) => (line.productId === productId ? boughtOn(line, billDecimals(form)).qty : 0))

/** What tells whether the goods of a line were found before: they came together with all the others that are `billed`. */
export const billedOn = ({ productId, saved, serials }: PurchaseFormLine, billed: Quantity) => ({
  productId,
  qty: billed,
  foundAt: saved?.foundAt,
  serials,
})

/** As the line is saved. Goods that go straight to a site are on no shelf. */
export function withFoundAt(line: PurchaseFormLine, form: PurchaseForm): PurchaseFormLine {
  const { id, date, saved } = form
  const bill = { id, date, createdAt: saved?.createdAt }
  const [found] = useFoundGoods.read(bill, billedOn(line, qtyBilled(line, form)))
  const isFound = found && isFoundOn(line, found)
  // Nobody is asked again of goods whose product was deleted since.
  const isGone = deletedProduct(line.productId) !== undefined
  const foundAt = isGone ? line.saved?.foundAt : isFound ? found.at : undefined
  const told = { ...line, foundAt: goesToSite(form) ? undefined : foundAt }
  return { ...told, serials: line.serials?.map((entry) => asRegistered(told, entry)) }
}

/** A device that was numbered on the shelf stays the one that it is, and so does one whose bill is typed again. */
function asRegistered({ productId = '', foundAt }: PurchaseFormLine, entry: SerialEntry): SerialEntry {
  const unit = useUnbilledUnit.read(productId, entry.serial)
  if (!unit || !(foundAt || unit.purchaseId)) return entry
  const { id: key, serial, serial2 = '' } = unit
  return entry.serial2.trim() ? { ...entry, key } : { ...entry, key, serial, serial2 }
}

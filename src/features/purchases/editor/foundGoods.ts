/** What the bill says of goods that were on the shelf already when somebody counted it. */
import { deletedProduct } from '@/books/stock/deletedGoods'
import { NO_ROWS } from '@/core/records/lists'
import type { FoundGoods } from '@/core/stock/foundGoods'
import type { SerialUnit } from '@/core/stock/serials'
import { unitCostText } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { isFoundOn } from '@/features/stock/foundGoods'
import { isFilled, type SerialEntry } from '@/features/stock/serials/serialEntries'
import { storedRow } from '@/store/state/snapshot'
import { useDevicesThere, useFoundGoods } from '@/store/views/products'
import { useUnbilledUnit } from '@/store/views/serialUnits'
import { billStoodBefore } from './formFigures'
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
  qtyFound: saved?.foundAt ? saved.qty : 0,
  serials,
})

/** Two lines for one of whose devices only some had been on the shelf. */
export function partsOf(line: PurchaseFormLine, form: PurchaseForm): readonly PurchaseFormLine[] {
  const { saved, serials = NO_ROWS } = line
  const decimals = billDecimals(form)
  const { qty, unitCost } = boughtOn(line, decimals)
  const there = devicesThereOn(line, form)
  if (!there || !foundOn(line, form)) return [line]
  // What he says is meant for those whose numbers don't tell it.
  const left = qty - there.known - (isFoundOn(line, { isLikely: true }) ? there.room : 0)
  if (left <= 0) return [line]
  const typed = serials.filter(isFilled)
  const others = typed.filter(({ serial }) => !there.numbers.includes(serial)).slice(-left)
  const found = typed.filter((entry) => !others.includes(entry))
  const [savedFound, savedOthers] = saved?.foundAt ? [saved] : [undefined, saved]
  // A carton may hold some of both.
  const pieces = line.pack
    ? { ...line, pack: undefined, cost: unitCostText(unitCost, decimals), exactCost: unitCost }
    : line
  return [
    { ...pieces, qty: String(qty - left), serials: found, saved: savedFound, isFound: undefined },
    { ...pieces, qty: String(left), serials: others, saved: savedOthers, isFound: false },
  ]
}

const billOf = ({ id, date, saved }: PurchaseForm) => ({ id, date, createdAt: saved?.createdAt })

const foundOn = (line: PurchaseFormLine, form: PurchaseForm) =>
  useFoundGoods.read(billOf(form), billedOn(line, qtyBilled(line, form)))[0]

const devicesThereOn = (line: PurchaseFormLine, form: PurchaseForm) =>
  useDevicesThere.read(billOf(form), billedOn(line, boughtOn(line, billDecimals(form)).qty))

/**
 * Whether the form asks if these had been counted. It doesn't where they go straight to a site, where their numbers tell it, or where
 * what he has said has to stay.
 */
export const isAsked = (
  found: FoundGoods | undefined,
  there: ReturnType<typeof useDevicesThere>,
  isForSite: boolean,
): found is FoundGoods => found !== undefined && !found.isForGood && !isForSite && there?.room !== 0

/** Whether only he can know if these had been counted, and he hasn't said it. */
export function awaitsAnswer(line: PurchaseFormLine, form: PurchaseForm): boolean {
  const found = foundOn(line, form)
  return isAsked(found, devicesThereOn(line, form), goesToSite(form)) && isFoundOn(line, found) === undefined
}

/** As the line is saved. Goods that go straight to a site are on no shelf. */
export function withFoundAt(line: PurchaseFormLine, form: PurchaseForm): PurchaseFormLine {
  const found = foundOn(line, form)
  const isFound = found && isFoundOn(line, found)
  // Nobody is asked again of goods whose product was deleted since, or is followed no more.
  const isFollowed = storedRow('catalog', line.productId ?? '')?.trackStock
  const isLeft = isFollowed === false || deletedProduct(line.productId) !== undefined
  const foundAt = isLeft ? line.saved?.foundAt : isFound ? found.at : undefined
  const told = { ...line, foundAt: goesToSite(form) ? undefined : foundAt }
  return { ...told, serials: line.serials?.map((entry) => asRegistered(told, entry, form)) }
}

/** A device that was numbered on the shelf stays the one that it is, and so does one whose bill is typed again. */
function asRegistered(line: PurchaseFormLine, entry: SerialEntry, form: PurchaseForm): SerialEntry {
  const unit = useUnbilledUnit.read(line.productId ?? '', entry.serial)
  if (!unit || !(line.foundAt || unit.purchaseId || isNumberedSince(unit, form))) return entry
  const { id: key, serial, serial2 = '' } = unit
  return entry.serial2.trim() ? { ...entry, key } : { ...entry, key, serial, serial2 }
}

/** Whether it got its number after the bill had brought its goods, or after the deleted one had in whose place this is typed. */
function isNumberedSince({ productId, createdAt = '' }: SerialUnit, form: PurchaseForm): boolean {
  const bill = billStoodBefore(form)
  const hasBrought = bill?.items.some((item) => item.productId === productId) ?? false
  return hasBrought && (bill?.createdAt ?? '') < createdAt
}

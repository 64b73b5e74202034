/** The numbered devices of a purchase: those that it has brought already, and those that are typed on its lines now. */
import type { UnitReceipt } from '@/books/stock/serialUnits'
import { devicesByBill, devicesByLine } from '@/core/purchases/billedDevices'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { SerialUnit } from '@/core/stock/serials'
import { filledEntries, isFilled, type SerialEntry } from '@/features/stock/serials/serialEntries'
import { getData } from '@/store/state/snapshot'
import { billDecimals, type PurchaseForm } from './purchaseForm'
import { boughtIn, boughtOn, type PurchaseFormLine } from './purchaseLine'

/** The registered devices that the line has brought, as the stored bill tells it. */
export function registeredOn(
  line: PurchaseFormLine,
  lines: readonly PurchaseFormLine[],
  registered: readonly SerialUnit[],
): readonly SerialUnit[] {
  if (registered.length === 0) return NO_ROWS
  const stored = lines.map(({ productId, saved }) => ({ qty: 0, ...saved, productId }))
  return devicesByLine(stored, registered)[lines.findIndex(({ key }) => key === line.key)] ?? NO_ROWS
}

/**
 * Numbers are given piece by piece, so the quantity follows them, in single pieces. Where as many were bought already, it stays as it
 * was typed, also when a number is taken away again.
 */
export function withSerials(
  line: PurchaseFormLine,
  serials: readonly SerialEntry[],
  registeredCount: number,
  decimals: number,
): PurchaseFormLine {
  const typed = serials.filter(isFilled).length
  if (typed === 0) return { ...line, serials, isByNumbers: false }
  const numbered = registeredCount + typed
  const bought = boughtOn(line, decimals).qty
  const isByNumbers = line.isByNumbers || bought < numbered
  const inPieces = line.pack ? boughtIn(line, undefined, decimals) : line
  return { ...inPieces, serials, isByNumbers, qty: String(isByNumbers ? numbered : bought) }
}

export function hasTypedSerials({ serials }: PurchaseFormLine): boolean {
  return serials?.some(isFilled) ?? false
}

/** After a change of the lines or of the register: a line that is left takes over the registered devices of one that is gone. */
export function countedByNumbers(form: PurchaseForm): PurchaseForm {
  const registered = devicesByBill(getData().serialUnits).get(form.id) ?? NO_ROWS
  const lines = form.lines.map((line) => {
    if (!line.serials || !hasTypedSerials(line)) return line
    const { length } = registeredOn(line, form.lines, registered)
    return withSerials(line, line.serials, length, billDecimals(form))
  })
  return { ...form, lines }
}

/** One receipt for each product, in the order of the lines. */
export function receiptsOf(lines: readonly PurchaseFormLine[]): Pick<UnitReceipt, 'productId' | 'entries'>[] {
  const numbered = lines.filter(hasTypedSerials)
  return Array.from(
    groupBy(numbered, ({ productId }) => productId),
    ([productId, ofProduct]) => ({
      productId,
      entries: ofProduct.flatMap(({ serials = NO_ROWS }) => filledEntries(serials)),
    }),
  )
}

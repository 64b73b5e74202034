/** How goods and money leave and reach a demo shop on the side of its suppliers. */
import { packOfLine } from '@/core/catalogue/packs'
import type { Expense } from '@/core/expenses/expense'
import type { SupplierRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase, PurchaseItem, PurchaseReturn } from '@/core/purchases/purchase'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isExpired } from '@/core/stock/batches'
import type { SerialUnit } from '@/core/stock/serials'
import type { WriteOffKind } from '@/core/stock/stockMove'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { lineTotal } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { d } from './amounts'
import { plainPurchase } from './plainPurchase'
import { rowIn } from './rowIn'
import type { Script } from './script'
import { type Shelf, STOCK_TOLERANCE } from './shelf'
import type { PurchaseSpec, SupplierReturnSpec } from './shopRecords'
import { ACCOUNTS, at, OFFICE } from './stamps'

type Receipt = { readonly purchaseId: RecordId; readonly date: IsoDay; readonly createdAt: IsoTime }

/**
 * Most of the work comes in two parts. Expected stock and serial units are noted at the call,
 * while numbering, current costs and stock checks wait for the callback given to `on`, because
 * they depend on what has been booked by then.
 */
export function createBuying({ on, next }: Script, shelf: Shelf) {
  const suppliers: SupplierRecord[] = []
  const purchases: Purchase[] = []
  const purchaseReturns: PurchaseReturn[] = []
  const serialUnits: SerialUnit[] = []
  const expenses: Expense[] = []
  const bills: PartyEntry[] = []

  // The list starts empty and is handed out for the caller to fill, so a supplier must be in it
  // before a step looks him up.
  const supplier = (id: RecordId) => rowIn(suppliers, id)

  // Gives back the id at once. The purchase itself, its batches and its stock moves are written in
  // the callback.
  function purchase(spec: PurchaseSpec): RecordId {
    const { id, date, hour = 9, method = 'cash', supplierRef, note } = spec
    const createdAt = at(date, hour)
    const from = supplier(spec.supplierId)
    const items = spec.lines.map((line, place): PurchaseItem => {
      const product = shelf.product(line.productId)
      const pack = shelf.packOf(product, line.pack)
      const qty = shelf.baseQty(line)
      const unitCost = d(line.unitCost)
      // An expiry date or a code is enough to make a line a batch. Its id counts the place among
      // all lines, so a batch on the second line of p9 is p9-b2 even if the first line has none.
      const isBatch = line.expiresAt !== undefined || line.code !== undefined
      for (const [serial, serial2] of line.units ?? []) {
        const numbers = withoutAbsent({ serial, serial2 })
        const received = { purchaseId: id, receivedOn: date, createdAt, ...OFFICE }
        // The id rests on the first serial alone, so a serial may come in only once in the whole
        // demo.
        serialUnits.push({ id: `su-${serial}`, productId: product.id, ...numbers, ...received })
      }
      // Here the sign is the reverse of a stock move's: what leaves is positive, so an arrival is
      // expected as a negative quantity.
      shelf.expect(product.id, createdAt, -qty)
      return withoutAbsent({
        productId: product.id,
        name: product.name,
        qty,
        unitCost,
        landedUnitCost: unitCost,
        packUnit: pack?.unit,
        packQty: pack && line.qty,
        batchId: isBatch ? `${id}-b${place + 1}` : undefined,
        batchCode: line.code,
        expiresAt: line.expiresAt,
      })
    })
    // Undefined makes plainPurchase take the full goods total as paid, while 0 leaves all of it
    // owed.
    const paid = spec.paid === 'all' ? undefined : d(spec.paid)

    on(date, hour, 0, () => {
      // The serial is drawn inside the callback, so purchases are numbered in the order in which
      // the callbacks run, not in which the script lists them.
      const written = { id, serial: next.purchase++, date, items, paid, method, supplierRef, note, createdAt }
      purchases.push(plainPurchase(from, written))
      items.forEach((item, place) => {
        receive(item, `sm-${id}-${place + 1}`, { purchaseId: id, date, createdAt })
      })
    })
    return id
  }

  function receive(item: PurchaseItem, id: RecordId, { purchaseId, date, createdAt }: Receipt): void {
    const { productId = '', qty, landedUnitCost: unitCost, batchId, batchCode: code, expiresAt } = item
    // The batch goes on the shelf before the move that names it.
    if (batchId) {
      const batch = { id: batchId, productId, code, expiresAt, purchaseId, unitCost, receivedOn: date }
      shelf.addBatch(withoutAbsent({ ...batch, createdAt, ...OFFICE }))
    }
    const move = { id, productId, qty, date, reason: 'purchase', purchaseId, unitCost, batchId } as const
    shelf.move(withoutAbsent({ ...move, pack: packOfLine(item), createdAt }))
  }

  function paySupplier(
    id: RecordId,
    day: IsoDay,
    supplierId: RecordId,
    amount: number,
    method: string,
    note: string,
    hour = 12,
  ): void {
    supplier(supplierId)
    on(day, hour, 0, () => {
      const paid = { id, date: day, amount: d(amount), method, supplierId, note }
      // Payments to suppliers draw from a payout sequence of their own, which plain spending does
      // not touch.
      expenses.push({ ...paid, payoutNumber: next.payout++, createdAt: at(day, hour), ...ACCOUNTS })
    })
  }

  function spend(
    id: RecordId,
    day: IsoDay,
    amount: number,
    categoryId: RecordId | undefined,
    method: string,
    note: string,
    hour = 13,
  ): void {
    on(day, hour, 0, () => {
      const spent = { id, date: day, amount: d(amount), method, categoryId, note }
      expenses.push(withoutAbsent({ ...spent, createdAt: at(day, hour), ...ACCOUNTS }))
    })
  }

  // Announces the goods that will leave at the call, but leaves the checks and the booking to
  // sendBack at the hour of the return.
  function returnToSupplier(spec: SupplierReturnSpec): void {
    const { date, hour = 11 } = spec
    for (const line of spec.lines) shelf.expect(line.productId, at(date, hour), shelf.baseQty(line))
    on(date, hour, 0, () => sendBack(spec, at(date, hour)))
  }

  function sendBack(spec: SupplierReturnSpec, createdAt: IsoTime): void {
    const { id, date, purchaseId, reason } = spec
    const { id: supplierId, name: supplierName } = supplier(spec.supplierId)
    // Every line is checked and priced before anything is stored, so a return that throws leaves
    // no bill or stock move behind.
    const items = spec.lines.map((line) => {
      const { productId, batchId, pack, qty: packQty } = line
      const { name, stock } = shelf.product(productId)
      const qty = shelf.baseQty(line)
      // A batch that is no longer held counts as 0 left, so sending goods back from it fails
      // below.
      const left = shelf.held(productId).find(({ batch }) => batch.id === batchId)?.left ?? 0
      if (batchId && qty > left + STOCK_TOLERANCE) {
        throw new Error(`demo: batch ${batchId} holds less than ${qty}`)
      }
      if (qty > stock + STOCK_TOLERANCE) throw new Error(`demo: ${name} holds less than ${qty}`)
      // A cost given on the line is in dinars and needs converting. The shelf's current cost is
      // used as it comes.
      const unitCost = line.unitCost === undefined ? shelf.costNow(productId) : d(line.unitCost)
      const inPacks = pack ? { packUnit: pack, packQty } : {}
      return withoutAbsent({ productId, name, qty, unitCost, batchId, ...inPacks })
    })
    const total = sumOf(items, (item) => lineTotal(item.unitCost, item.qty, 3))
    // The note names three products at most: with four lines it shows the first three and an
    // ellipsis.
    const names = items.slice(0, 3).map(({ name }) => name)
    const entryId = `e-${id}`

    // The negative amount takes the value of the goods off what the shop owes. This entry and the
    // return point to each other through returnId and entryId.
    bills.push({
      id: entryId,
      party: 'supplier',
      partyId: supplierId,
      kind: 'bill',
      stockPurchase: true,
      amount: -total,
      date,
      note: `راجع للمورّد: ${names.join('، ')}${items.length > 3 ? '…' : ''}`,
      returnId: id,
      createdAt,
      ...OFFICE,
    })
    const written = { id, date, supplierId, supplierName, items, total, entryId, purchaseId, reason }
    purchaseReturns.push(withoutAbsent({ ...written, createdAt, ...OFFICE }))
    items.forEach((item, place) => {
      const { productId, qty, unitCost, batchId } = item
      // The reason stays 'purchase' with a quantity below zero, and purchaseReturnId marks the
      // move as a return.
      const move = { id: `sm-${id}-${place + 1}`, productId, qty: -qty, date, reason: 'purchase' } as const
      const goods = { ...move, pack: packOfLine(item), unitCost, batchId }
      shelf.move(withoutAbsent({ ...goods, purchaseReturnId: id, createdAt }))
    })
  }

  function writeOff(
    id: RecordId,
    day: IsoDay,
    productId: RecordId,
    qty: number,
    batchId: RecordId | undefined,
    tag: WriteOffKind,
    note: string,
  ): void {
    const createdAt = at(day, 20)
    // The caller gives the lost quantity as a positive number. It is expected as such and turned
    // negative only in the move.
    shelf.expect(productId, createdAt, qty)
    on(day, 20, 0, () => {
      const move = { id, productId, qty: -qty, date: day, reason: 'adjust', writeOff: tag, note } as const
      shelf.move(withoutAbsent({ ...move, unitCost: shelf.costNow(productId), batchId, createdAt }))
    })
  }

  /** Clears the shelves of all that can no longer be sold on that day. */
  function clearExpired(day: IsoDay): void {
    const createdAt = at(day, 20, 30)
    // Nothing is expected ahead here, because the quantities are known only once the shelf is read
    // in the callback.
    on(day, 20, 30, () => {
      // The list of held batches is complete before the first move, so emptying one batch does not
      // disturb the loop.
      for (const { batch, left } of shelf.catalog.flatMap(({ id }) => shelf.held(id))) {
        if (!isExpired(batch, day)) continue
        const { id: batchId, productId, unitCost } = batch
        // Takes out all that is left, at the batch's own cost and not the current one. The id
        // allows one clearing per batch.
        const move = { id: `wo-${batchId}`, productId, qty: -left, date: day, reason: 'adjust' } as const
        const gone = { writeOff: 'expired', note: 'انتهى تاريخها', batchId, unitCost, createdAt } as const
        shelf.move(withoutAbsent({ ...move, ...gone }))
      }
    })
  }

  return {
    suppliers,
    purchases,
    purchaseReturns,
    serialUnits,
    expenses,
    bills,
    purchase,
    paySupplier,
    spend,
    returnToSupplier,
    writeOff,
    clearExpired,
  }
}

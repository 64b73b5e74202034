/** The register of devices that are sold one by one: entering their numbers, correcting them, taking one out. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { NO_SUCH_PRODUCT, type Product } from '@/core/catalogue/product'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { normalizeSerial, type SerialUnit, serialProblem, serialTaken } from '@/core/stock/serials'
import { departuresOf } from '@/core/stock/unitDepartures'
import { purchaseRoom, shelfRoom, unitStatesIn } from '@/core/stock/unitStates'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/** One device as it was typed. */
export type UnitEntry = Pick<SerialUnit, 'serial' | 'serial2' | 'note'> & {
  /** Made by the form, so that a second press registers nothing more. */
  readonly id?: RecordId
}

/**
 * A receipt is checked whole before anything is written. Where both `purchase` and `purchaseId`
 * are given, the purchase being saved wins, since its stored row may still be older or absent.
 */
export type UnitReceipt = {
  readonly productId: RecordId
  readonly entries: readonly UnitEntry[]
  /** The purchase that brought them, as it is being saved. */
  readonly purchase?: Pick<Purchase, 'id' | 'date' | 'items'>
  /** The same for a stored one. Without either they are numbered from the shelf. */
  readonly purchaseId?: RecordId
  /**
   * Without it the purchase's date counts, and without a purchase today's.
   */
  readonly date?: IsoDay
}

/**
 * Gives the first message that applies, or null. It only reads, so a form may ask it before
 * saving, and `receiveUnits` asks it again within its turn.
 */
export function receiveProblem(receipt: UnitReceipt): string | null {
  const product = storedRow('catalog', receipt.productId)
  if (!product) return NO_SUCH_PRODUCT
  if (!product.serialized) return `الصنف «${product.name}» لا يُباع برقم تسلسلي. فعّل ذلك من بيانات الصنف أولًا.`
  // Looks at what was typed, not at what is new: a second press whose entries are all registered
  // must not be told that nothing was written.
  if (receipt.entries.length === 0) return 'اكتب رقمًا واحدًا على الأقل.'
  const entries = newEntries(receipt)
  // Room is measured for the new entries only, or devices registered by an earlier press would be
  // counted twice.
  return numbersProblem(entries) ?? roomProblem(product, { ...receipt, entries })
}

/** The same for all the products of one purchase, of which no two may share a number. `coming` are yet to be stored. */
export function receiptsProblem(
  receipts: readonly UnitReceipt[],
  coming: readonly Pick<Product, 'id'>[] = NO_ROWS,
): string | null {
  for (const receipt of receipts) {
    // Such a product has no row in the catalogue yet and would be refused as unknown. Its numbers
    // are still compared with the others below.
    if (coming.some(({ id }) => id === receipt.productId)) continue
    const problem = receiveProblem(receipt)
    if (problem) return problem
  }
  // Each receipt was checked on its own above. A number typed once under each of two products
  // passes there and is caught here.
  return numbersProblem(receipts.flatMap(newEntries))
}

/** Gives the ids of the devices, in the order of their entries. */
export function receiveUnits(receipt: UnitReceipt): Promise<RecordId[]> {
  return inTurn(async () => {
    requireUid()
    refuseUntilMovesArrive('serialUnits', 'invoices')
    // The ids are fixed before checking and planning. `plannedUnits` would otherwise make its own,
    // and the ids returned would belong to no stored device.
    const entries = receipt.entries.map((entry) => ({ ...entry, id: entry.id ?? newId() }))
    refuseIf(receiveProblem({ ...receipt, entries }))
    const units = plannedUnits({ ...receipt, entries })
    // A repeated press leaves nothing to write, yet still gets the ids of all its entries.
    if (units.length > 0) {
      await together((writes) => {
        for (const unit of units) batchPut(writes, 'serialUnits', unit)
      })
    }
    return entries.map(({ id }) => id)
  })
}

/** The records of a receipt that was checked. */
export function plannedUnits(receipt: UnitReceipt): SerialUnit[] {
  const purchase = purchaseOf(receipt)
  const shared = {
    productId: receipt.productId,
    purchaseId: purchase?.id,
    receivedOn: receipt.date ?? purchase?.date ?? isoDay(),
  }
  const createdAt = isoTime()
  // The line of the purchase that lists this device, from which `mergedFrom` is taken. Undefined
  // for a device from the shelf.
  const lineOf = (id: RecordId) => purchase?.items.find(({ unitIds }) => unitIds?.includes(id))
  // The order of the spreads matters. A stored row comes after the new `createdAt` and keeps its
  // own; the receipt comes last. So a device numbered on the shelf gets the bill's `purchaseId`
  // under its old id.
  return newEntries(receipt).map(({ id = newId(), serial, serial2, note }) => ({
    createdAt,
    ...storedRow('serialUnits', id),
    ...withoutAbsent({
      ...shared,
      id,
      mergedFrom: lineOf(id)?.mergedFrom,
      serial: normalizeSerial(serial),
      serial2: secondNumber(serial2),
      note: cleanText(note),
    }),
  }))
}

/**
 * A field missing from the patch stays as stored, while a blank `serial2` removes the second
 * number.
 */
export function editUnit(
  id: RecordId,
  patch: Partial<Pick<SerialUnit, 'serial' | 'serial2' | 'note'>>,
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const stored = storedRow('serialUnits', id)
    if (!stored) throw new LedgerRefusal('هذا الجهاز غير موجود.')
    const serial = patch.serial === undefined ? stored.serial : normalizeSerial(patch.serial)
    const serial2 = patch.serial2 === undefined ? stored.serial2 : secondNumber(patch.serial2)
    for (const number of serial2 === undefined ? [serial] : [serial, serial2]) {
      refuseIf(serialProblem(number))
      // The device's own id is passed along, so that keeping one of its numbers does not count as
      // a clash with itself.
      if (serialTaken(number, getData().serialUnits, id)) {
        throw new LedgerRefusal(`الرقم ${number} مسجّل على جهاز آخر.`)
      }
    }
    // The loop compares with other devices only, so two equal numbers on this one would get
    // through it.
    if (serial === serial2) throw new LedgerRefusal('الرقمان متطابقان.')

    const note = patch.note === undefined ? stored.note : cleanText(patch.note)
    await together((writes) => putEdited(writes, 'serialUnits', { ...stored, serial, serial2, note }, stored))
  })
}

/**
 * A device named in an invoice, or one that has left by another way, must stay, since those
 * records refer to it by id.
 */
export function deleteUnitProblem(id: RecordId): string | null {
  const books = getData()
  const naming = books.invoices?.find(({ items }) =>
    items.some(({ units }) => units?.some((unit) => unit.id === id)),
  )
  if (naming) return `هذا الجهاز مذكور في مستند رقم ${naming.number}، فلا يُحذف.`
  return departuresOf(id, books).length > 0 ? 'هذا الجهاز أُرجع إلى المورّد أو أُتلف، فلا يُحذف.' : null
}

/** The stock stays as it is: the piece is on the shelf, and has no number any more. */
export function deleteUnit(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const unit = storedRow('serialUnits', id)
    // Already gone, so a second press ends quietly instead of being refused.
    if (!unit) return
    // `deleteUnitProblem` takes an absent invoice list for one that doesn't name the device, so
    // the lists have to be there first.
    refuseUntilMovesArrive('invoices', 'purchaseReturns')
    refuseIf(deleteUnitProblem(id))
    await together((writes) => deleteWithTrail(writes, 'serialUnits', unit))
  })
}

/** Without those that are registered. One that was numbered on the shelf is new to the bill that has brought it. */
function newEntries(receipt: UnitReceipt): UnitEntry[] {
  const billId = purchaseOf(receipt)?.id
  return receipt.entries.filter(({ id = '' }) => {
    const unit = storedRow('serialUnits', id)
    // Registered under A, a device is dropped from a second receipt of A, but kept for one of bill
    // B. Without a bill, each registered one is dropped.
    return !unit || (billId !== undefined && unit.purchaseId !== billId)
  })
}

function secondNumber(text: string | undefined): string | undefined {
  return text?.trim() ? normalizeSerial(text) : undefined
}

/** Why these can't be entered into the register as they are. */
export function numbersProblem(entries: readonly UnitEntry[]): string | null {
  const { serialUnits } = getData()
  const met = new Set<string>()
  // Both numbers of a device go into one list, so a device with the same number twice is refused
  // as well.
  const numbers = entries.flatMap(({ id, serial, serial2 }) =>
    (serial2?.trim() ? [serial, serial2] : [serial]).map((typed) => ({ id, typed })),
  )
  for (const { id, typed } of numbers) {
    const problem = serialProblem(typed)
    if (problem) return problem
    // Compared in normalized form, as they are stored: two spellings of one number must meet in
    // `met`.
    const number = normalizeSerial(typed)
    if (met.has(number)) return `الرقم ${number} مكتوب مرتين.`
    met.add(number)

    // The id keeps a device numbered on the shelf from blocking its own entry when its bill comes.
    const holder = serialTaken(number, serialUnits, id)
    if (holder) return numberTaken(holder, number)
  }
  return null
}

/**
 * `number` is passed where the clash may be with the holder's second number. The product's name is
 * left out if its row is gone.
 */
export function numberTaken({ serial, productId }: SerialUnit, number = serial): string {
  const product = storedRow('catalog', productId)
  return `الرقم ${number} مسجّل من قبل${product ? ` على «${product.name}»` : ''}.`
}

function roomProblem({ id, name }: Product, receipt: UnitReceipt): string | null {
  const count = receipt.entries.length
  const books = getData()
  // A named purchase decides alone. If it can't be found the receipt is refused, and doesn't fall
  // back to the room on the shelf.
  if (receipt.purchase || receipt.purchaseId) {
    const purchase = purchaseOf(receipt)
    if (!purchase) return 'فاتورة الشراء هذه غير موجودة.'
    const room = purchaseRoom(purchase, id, books.serialUnits)
    // With room for 2, two entries pass and three are refused with both figures in the message. No
    // room at all has its own wording.
    if (count <= room) return null
    return room === 0
      ? `كل أجهزة «${name}» في فاتورة الشراء هذه لها أرقام.`
      : `بقي ${room} من «${name}» في فاتورة الشراء هذه دون أرقام، وكتبت ${count}.`
  }
  const room = shelfRoom({ id, stock: productNow(id)?.stock ?? 0 }, unitStatesIn(books))
  if (count <= room) return null
  return room === 0
    ? `كل ما في المخزون من «${name}» له أرقام. الأجهزة الجديدة تُستلم بفاتورة شراء.`
    : `في المخزون ${room} من «${name}» دون أرقام فقط، وكتبت ${count}.`
}

function purchaseOf({ purchase, purchaseId }: UnitReceipt): UnitReceipt['purchase'] {
  return purchase ?? (purchaseId ? storedRow('purchases', purchaseId) : undefined)
}

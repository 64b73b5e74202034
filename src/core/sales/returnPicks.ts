/** What the user picks on the return screen, group by group, and the sale lines that it is taken from. */
import { baseUnitOf, isSameSize, type PackSize, packsIn } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { addTo, byId, groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { SoldUnitRef } from '@/core/stock/serials'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty, sameUnit } from '@/core/values/units'
import { type DueInvoice, paidAndKept, type WorthBack } from './dues'
import type { InvoiceRecord } from './invoice'
import { type Payment, sumPayments } from './payment'
import {
  allocateReturn,
  type ReturnAllocation,
  type ReturnableGroup,
  type ReturnableLine,
  resolveAllocations,
  saleLineKey,
  totalsBack,
} from './returns'
import type { DocumentTotals } from './totals'

/** A device that was sold on one of a group's lines and is still with the customer. */
export type UnitOut = {
  readonly unit: SoldUnitRef
  readonly invoiceId: RecordId
  readonly lineIndex: number
  /** The sale's. */
  readonly number: string
}

export type ReturnPick = {
  /** In the product's own unit. */
  readonly qty: Quantity
  /** In which they are counted, or null for single units. Absent as long as that is the one in which they were sold. */
  readonly pack?: PackSize | null
  /** False for damaged goods. */
  readonly restock?: boolean
  /** The ids of the devices that come back, in the order they were picked. */
  readonly units: readonly RecordId[]
}

export type OfferedGroup = { readonly group: ReturnableGroup; readonly out: readonly UnitOut[] }

/** `restock` and `units` are by `saleLineKey`. */
export type PickedGoods = {
  readonly allocations: readonly ReturnAllocation[]
  readonly restock: Readonly<Record<string, boolean>>
  readonly units: Readonly<Record<string, readonly SoldUnitRef[]>>
}

export const NO_PICK: ReturnPick = { qty: 0, units: [] }

/** Goods are taken to be sound until the user says otherwise. What a kitchen has cooked is used up. */
export function firstPick({ lines }: ReturnableGroup): ReturnPick {
  return lines.some(({ isCooked }) => isCooked) ? { ...NO_PICK, restock: false } : NO_PICK
}

/** A picked device comes off its own line. The rest comes off lines without devices first. */
export function allocateGroup(
  group: ReturnableGroup,
  pick: ReturnPick,
  unitsOut: readonly UnitOut[],
): { allocations: ReturnAllocation[]; units: Map<string, SoldUnitRef[]> } {
  if (unitsOut.length === 0) return { allocations: allocateReturn(group, pick.qty), units: new Map() }

  const pickedIds = new Set(pick.units)
  const picked = groupBy(
    unitsOut.filter(({ unit }) => pickedIds.has(unit.id)),
    saleLineKey,
  )
  const units = new Map(Array.from(picked, ([key, onLine]) => [key, onLine.map(({ unit }) => unit)]))
  const taken = new Map(Array.from(units, ([key, onLine]) => [key, onLine.length]))

  const withDevices = new Set(unitsOut.map(saleLineKey))
  const hasDevices = (line: ReturnableLine) => Number(withDevices.has(saleLineKey(line)))
  let rest = Math.max(0, roundQty(pick.qty - pickedIds.size))
  for (const line of [...group.lines].sort((a, b) => hasDevices(a) - hasDevices(b))) {
    const key = saleLineKey(line)
    const share = Math.min(rest, Math.max(0, roundQty(line.remaining - (taken.get(key) ?? 0))))
    addTo(taken, key, share)
    rest = roundQty(rest - share)
  }

  const allocations = group.lines.flatMap(({ invoiceId, lineIndex }) => {
    const qty = roundQty(taken.get(saleLineKey({ invoiceId, lineIndex })) ?? 0)
    return qty > 0 ? { invoiceId, lineIndex, qty } : []
  })
  return { allocations, units }
}

/** The pack in which goods can come back. Devices come back one by one. */
export function returnedPack({ group, out }: OfferedGroup): PackSize | undefined {
  return out.length > 0 ? undefined : group.pack
}

/** The pack in which the goods of a pick are counted. */
export function packOfPick({ pack }: ReturnPick, offer: OfferedGroup): PackSize | undefined {
  return pack === undefined ? returnedPack(offer) : (pack ?? undefined)
}

/** Those to choose from: the one in which the goods were sold, and others of their product while a whole one is left. */
export function packsToReturn(offer: OfferedGroup, product: Product | undefined): readonly PackSize[] {
  const { group, out } = offer
  const sold = returnedPack(offer)
  // Cans that were sold out of a carton come back as cans.
  if (out.length > 0 || (sold && sold.per < 1)) return NO_ROWS
  const isCountedAlike = product && sameUnit(baseUnitOf(product), baseUnitOf(group))
  const packs = (isCountedAlike && product.packs) || NO_ROWS
  // The one that was sold may have got another name since.
  const others = packs.filter(
    ({ per }) => per > 1 && per <= group.remaining && !isSameSize(per, sold?.per ?? 1),
  )
  return sold ? [sold, ...others] : others
}

/** How far a tap at a time leads, counted as the pick is: to whole packs. */
export function mostSteps(pick: ReturnPick, offer: OfferedGroup): Quantity {
  const { remaining } = offer.group
  const pack = packOfPick(pick, offer)
  return pack ? Math.floor(packsIn(remaining, pack.per)) : remaining
}

/** Whether more was typed than can come back. */
export function isTooMany(pick: ReturnPick | undefined, { group }: OfferedGroup): boolean {
  return pick !== undefined && pick.qty > group.remaining
}

/** A typed number stays the one that was typed, even where it is too many. It is counted as the pick is. */
export function typedPick(pick: ReturnPick, count: Quantity, offer: OfferedGroup): ReturnPick {
  const { remaining } = offer.group
  const per = packOfPick(pick, offer)?.per ?? 1
  // The size of a pack may be rounded.
  const isAll = count === roundQty(packsIn(remaining, per))
  return { ...pick, qty: isAll ? remaining : Math.max(0, roundQty(count * per)) }
}

/**
 * `target` is counted as the pick is. Going up picks the next device by itself. Going down gives up plain quantity before any
 * device.
 */
export function steppedPick(pick: ReturnPick, target: Quantity, offer: OfferedGroup): ReturnPick {
  const { group, out } = offer
  const per = packOfPick(pick, offer)?.per ?? 1
  const qty = clamp(roundQty(Math.min(target, mostSteps(pick, offer)) * per), 0, group.remaining)
  if (qty > pick.qty) {
    const pickedIds = new Set(pick.units)
    const next = out.find(({ unit }) => !pickedIds.has(unit.id))
    return { ...pick, qty, units: next ? [...pick.units, next.unit.id] : pick.units }
  }
  return { ...pick, qty, units: pick.units.slice(0, Math.floor(qty)) }
}

export function withUnitToggled(pick: ReturnPick, unitId: RecordId): ReturnPick {
  const wasPicked = pick.units.includes(unitId)
  return {
    ...pick,
    qty: roundQty(pick.qty + (wasPicked ? -1 : 1)),
    units: wasPicked ? pick.units.filter((id) => id !== unitId) : [...pick.units, unitId],
  }
}

/** `picks` are by the groups' keys. */
export function pickedGoods(
  offered: readonly OfferedGroup[],
  picks: ReadonlyMap<string, ReturnPick>,
): PickedGoods {
  const allocations: ReturnAllocation[] = []
  const restock: Record<string, boolean> = {}
  const units: Record<string, readonly SoldUnitRef[]> = {}
  for (const offer of offered) {
    const { group, out } = offer
    const pick = picks.get(group.key)
    if (!pick?.qty || isTooMany(pick, offer)) continue
    const allocated = allocateGroup(group, pick, out)
    for (const allocation of allocated.allocations) {
      const key = saleLineKey(allocation)
      allocations.push(allocation)
      restock[key] = pick.restock !== false
      // A line that names no list would have its devices chosen for it.
      if (out.length > 0) units[key] = allocated.units.get(key) ?? []
    }
  }
  return { allocations, restock, units }
}

/** What the return of these goods will come to. `documents` are the customer's, with what he returned before. */
export function returnTotals(
  allocations: readonly ReturnAllocation[],
  offered: readonly OfferedGroup[],
  documents: readonly InvoiceRecord[],
  decimals: number,
): DocumentTotals {
  const goods = resolveAllocations(
    allocations,
    offered.flatMap(({ group }) => group.lines),
  )
  return totalsBack(goods, documents, decimals)
}

/** What no money has paid of goods that come back. */
export type Unpaid = {
  readonly owed: MoneyAmount
  /** What his account had taken off them. */
  readonly waived: MoneyAmount
  /** What his credit had paid. Of a sale that money paid, too, the credit comes back first. */
  readonly fromCredit: MoneyAmount
}

export type ReturnBooks = {
  /** His documents. */
  readonly rows: readonly DueInvoice[]
  /** Of those documents. */
  readonly payments?: Rows<Payment>
}

/** What the goods of each sale will come back at. */
export function worthBySale(
  allocations: readonly ReturnAllocation[],
  offered: readonly OfferedGroup[],
  documents: readonly InvoiceRecord[],
  decimals: number,
): WorthBack[] {
  return Array.from(
    groupBy(allocations, ({ invoiceId }) => invoiceId),
    ([saleId, goods]) => [saleId, returnTotals(goods, offered, documents, decimals).total],
  )
}

export function unpaidOf(worths: readonly WorthBack[], { rows, payments }: ReturnBooks): Unpaid {
  const parts = worths.flatMap(([saleId, total]) => {
    const sale = byId(rows).get(saleId)
    if (!sale) return []
    const kept = paidAndKept(sale, rows)
    const unpaid = Math.max(0, total - kept)
    const waived = Math.max(0, unpaid - sale.due)
    const spent = payments?.filter(({ invoiceId, fromBalance }) => fromBalance && invoiceId === saleId)
    const inMoney = sale.paid - sumPayments(spent)
    // Also where the rest of the sale would do for what was paid, the goods pay off its debt before they are worth money.
    const owed = Math.min(sale.due, total - waived)
    const fromCredit = clamp(kept - inMoney, 0, total - waived - owed)
    return { owed, waived, fromCredit }
  })
  return {
    owed: sumOf(parts, ({ owed }) => owed),
    waived: sumOf(parts, ({ waived }) => waived),
    fromCredit: sumOf(parts, ({ fromCredit }) => fromCredit),
  }
}

/**
 * A return pays off his debt first: only goods that he has paid for in money are worth money in his hand. A discount that
 * ends with them is a debt again.
 */
export function proposedRefund(
  total: MoneyAmount,
  { owed, waived, fromCredit }: Unpaid,
  { debt, endedDiscount }: { readonly debt: MoneyAmount; readonly endedDiscount: MoneyAmount },
): MoneyAmount {
  const notPaid = Math.max(owed + waived + fromCredit, Math.max(0, debt) + Math.max(waived, endedDiscount))
  return clamp(total - notPaid, 0, total)
}

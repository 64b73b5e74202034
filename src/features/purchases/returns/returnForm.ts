/** Goods that go back to a supplier, as the form holds them until Save. */
import type { PurchaseReturnItem } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { linesLimitProblem } from '@/core/sales/totals'
import type { IsoDay } from '@/core/values/days'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import type { BillSupplier } from '@/features/purchases/editor/purchaseForm'
import {
  asBought,
  blankLine,
  fromBatch,
  itemsOfLine,
  pickedLine,
  type ReturnFormLine,
  recosted,
  type Shelf,
} from './returnLine'

/** What the address may name: the supplier, and the goods of the first line. */
export type ReturnStart = {
  supplierId?: RecordId
  productId?: RecordId
  batchId?: RecordId
  qty?: string
  reason?: string
}

export type ReturnForm = {
  /** Made with the form, so that however often it is saved the goods go back once. */
  readonly id: RecordId
  readonly decimals: number
  readonly date: IsoDay
  readonly supplier?: BillSupplier
  /** Never empty. */
  readonly lines: readonly ReturnFormLine[]
  readonly reason: string
  readonly note: string
}

export const REASONS = [
  'تالف',
  'منتهي الصلاحية',
  'قريب الانتهاء',
  'غير مطابق للطلب',
  'زائد عن الحاجة',
] as const

type Opening = {
  readonly today: IsoDay
  readonly decimals: number
  readonly supplier: BillSupplier | undefined
  /** Of the product that the address names. */
  readonly shelf: Shelf | undefined
  readonly hasDevices: boolean
}

export function newReturn(start: ReturnStart, opening: Opening): ReturnForm {
  const { today, decimals, supplier, shelf, hasDevices } = opening
  const picked = shelf && pickedLine({ shelf, qty: start.qty ?? 1, hasDevices }, decimals)
  const isThere = shelf?.live.some(({ batch }) => batch.id === start.batchId)
  const first = picked && shelf && isThere ? fromBatch(picked, start.batchId ?? '', shelf, decimals) : picked
  const proposed = parseQty(start.qty)
  return {
    id: newId(),
    decimals,
    date: today,
    supplier,
    lines: [first && shelf ? asBought({ ...first, proposed }, shelf, decimals) : blankLine()],
    reason: start.reason ?? '',
    note: '',
  }
}

/** Without a shelf, the product is gone. */
type ShelfOf = (productId: RecordId) => Shelf | undefined

type Lines = Pick<ReturnForm, 'lines' | 'decimals'>

/** Those of the same goods. Nearly always there are none. */
export function linesAbove(
  { key, productId }: ReturnFormLine,
  { lines }: Pick<Lines, 'lines'>,
): Lines['lines'] {
  const above = lines.slice(
    0,
    lines.findIndex((line) => line.key === key),
  )
  const same = above.filter((line) => productId && line.productId === productId)
  return same.length > 0 ? same : NO_ROWS
}

/** As the lines above leave it. */
export function shelfFor(line: ReturnFormLine, form: Lines, shelfOf: ShelfOf): Shelf | undefined {
  const shelf = shelfOf(line.productId ?? '')
  return shelf && { ...shelf, earlier: itemsOf({ ...form, lines: linesAbove(line, form) }, shelfOf) }
}

/** A cost that was filled in follows the count, the supplier, the day and the lines above: another bill may tell it then. */
export function refilled({ lines, decimals }: Lines, shelfOf: ShelfOf): Lines['lines'] {
  const done: ReturnFormLine[] = []
  for (const line of lines) {
    const shelf = shelfFor(line, { lines: [...done, line], decimals }, shelfOf)
    const { cost, auto } = shelf ? recosted(line, shelf, decimals) : line
    // What is typed may be empty for a moment.
    if (auto === line.auto) done.push(line)
    else done.push({ ...line, auto, cost: line.cost === line.auto ? cost : line.cost })
  }
  return done
}

export function itemsOf({ lines, decimals }: Lines, shelfOf: ShelfOf): PurchaseReturnItem[] {
  const items: PurchaseReturnItem[] = []
  for (const line of lines) {
    const shelf = shelfOf(line.productId ?? '')
    items.push(...itemsOfLine(line, shelf && { ...shelf, earlier: items }, decimals))
  }
  return items
}

/** As the saved return will say it. */
export function totalOf(items: readonly PurchaseReturnItem[], decimals: number): MoneyAmount {
  return sumOf(items, ({ unitCost, qty }) => lineTotal(unitCost, qty, decimals))
}

export function returnProblem(form: ReturnForm, items: readonly PurchaseReturnItem[]): string | null {
  if (!form.supplier) return 'اختر المورّد الذي تُرجَع إليه البضاعة.'
  const unnamed = form.lines.find(({ units }) => units?.length === 0)
  if (unnamed) return `اختر أجهزة «${unnamed.name}» التي ترجع.`
  if (items.length === 0) return 'أضف صنفًا واحدًا على الأقل بكمية.'
  // Left blank it would take the goods out and leave the debt for them standing.
  const unpriced = form.lines.find((line) => !isBlankLine(line) && line.cost.trim() === '')
  if (unpriced) return `اكتب سعر «${unpriced.name}»، أو 0 إن كان يرجع بلا ثمن.`
  const credited = items.map(({ name, qty, unitCost: unitPrice }) => ({ name, qty, unitPrice }))
  return linesLimitProblem(credited, totalOf(items, form.decimals))
}

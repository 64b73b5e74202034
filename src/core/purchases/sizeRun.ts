/** A delivery of one style in many sizes and colours, as the one bill that the books keep of it. */
import type { Product } from '@/core/catalogue/product'
import { styleCells } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import { HOME_CURRENCY } from '@/core/money/currencies'
import { bankFor } from '@/core/money/paymentMethods'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { landedCost } from './landedCost'
import type { Purchase, PurchaseItem } from './purchase'

export type SizeRunCell = {
  readonly productId: RecordId
  readonly qty: number
  /** Instead of the run's. */
  readonly unitCost?: MoneyAmount
  /** The count of that moment had found these pieces on the shelf. */
  readonly foundAt?: IsoTime
}

export type SizeRunInput = {
  readonly style: ProductStyle
  readonly catalog: Rows<Product>
  readonly cells: readonly SizeRunCell[]
  /** Of one piece. Absent where each cell has its own. */
  readonly unitCost?: MoneyAmount
  readonly date: IsoDay
  readonly supplier?: { readonly id: RecordId; readonly name: string }
  /** Counts only with a supplier: without one there is nobody to owe it to. */
  readonly paid?: MoneyAmount
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  readonly supplierRef?: string
  readonly note?: string
  readonly decimals: number
}

/** In the style's order. What is no size or colour of it gives nothing. */
export function sizeRunItems({ style, catalog, cells, unitCost }: SizeRunInput): PurchaseItem[] {
  const received = new Map(cells.filter(({ qty }) => qty > 0).map((cell) => [cell.productId, cell]))
  return styleCells(style, catalog).flatMap(({ productId, product }) => {
    const cell = received.get(productId)
    if (!cell) return NO_ROWS
    const cost = Math.max(0, cell.unitCost ?? unitCost ?? 0)
    const { qty, foundAt } = cell
    return withoutAbsent({
      productId,
      name: product.name,
      qty,
      unitCost: cost,
      landedUnitCost: cost,
      foundAt,
    })
  })
}

export function sizeRunProblem(run: SizeRunInput): string | null {
  const { cells, unitCost = Number.NaN } = run
  if (!cells.every(({ qty }) => Number.isFinite(qty) && qty >= 0)) return 'الكميات يجب ألا تكون سالبة.'
  if (!cells.every(({ qty }) => Number.isInteger(qty))) return 'الكمية بالقطعة، بلا كسور.'
  if (sizeRunItems(run).length === 0) return 'اكتب كمية مقاس واحد على الأقل.'
  const isPriced = cells.every(({ qty, unitCost: own = unitCost }) => qty === 0 || own >= 0)
  return isPriced ? null : 'اكتب سعر القطعة.'
}

export function sizeRunPurchase(run: SizeRunInput): Omit<Purchase, 'id'> {
  const { date, supplier, decimals, method = 'cash' } = run
  const items = sizeRunItems(run)
  const { goods, landed, lines } = landedCost({ lines: items, rate: 1 }, decimals)
  const paid = supplier ? clamp(run.paid ?? 0, 0, goods) : goods
  return withoutAbsent({
    date,
    supplierId: supplier?.id,
    supplierName: supplier?.name,
    supplierRef: cleanText(run.supplierRef),
    currency: HOME_CURRENCY,
    rate: 1,
    items: items.map((item, at) => ({ ...item, landedUnitCost: lines[at]?.unitCost ?? item.unitCost })),
    goodsTotal: goods,
    extrasTotal: 0,
    total: landed,
    paid,
    owedForeign: sumOf(lines, ({ value }) => value),
    method: paid > 0 ? method : undefined,
    bankAccountId: paid > 0 ? bankFor(method, run.bankAccountId, 'out') : undefined,
    drawerOf: paid > 0 ? run.drawerOf : undefined,
    note: cleanText(run.note),
  })
}

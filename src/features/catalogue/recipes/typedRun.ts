/** A production run as it is typed. */
import { saveProduction } from '@/books/stock/production'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { useSoldBeforeRuns } from '@/store/views/products'
import type { Notice } from '@/ui/notices/NoticeRow'

export type TypedRun = {
  /** The run's own: a second press makes nothing more. */
  readonly id: RecordId
  readonly qty: string
  /** Absent until another day than today is chosen. */
  readonly date?: IsoDay
  readonly note: string
  /** Whether what was sold before is among them. Absent until he answers. */
  readonly includesSold?: boolean
}

export type MadeGoods = {
  readonly made: Quantity
  /** Of these: their ingredients went with their sales, and the run is of the rest. */
  readonly sold: Quantity
}

export const blankRun = (): TypedRun => ({ id: newId(), qty: '', note: '' })

/** Closing its form would lose something. */
export function isRunTyped(run: TypedRun | undefined): run is TypedRun {
  return Boolean(run?.qty.trim() || run?.note.trim())
}

/** As it reads once its product is counted in another unit, if it is. */
export const recountedRun = (run: TypedRun, unitsInOne: number | undefined): TypedRun =>
  unitsInOne && run.qty.trim() ? { ...run, qty: String(roundQty(parseQty(run.qty) * unitsInOne)) } : run

export function madeGoods({ qty, date, includesSold }: TypedRun, soldBefore: Quantity): MadeGoods {
  const made = roundQty(parseQty(qty))
  // Of what was made on an earlier day, some may have been sold on each day since.
  const isLikely = made >= soldBefore || (date !== undefined && date < isoDay())
  return { made, sold: (includesSold ?? isLikely) ? Math.min(made, soldBefore) : 0 }
}

export const leftOf = ({ made, sold }: MadeGoods): Quantity => roundQty(made - sold)

export async function recordRun(productId: RecordId, run: TypedRun): Promise<MadeGoods> {
  const { id, date } = run
  const asked = useSoldBeforeRuns.read(productId, date ?? isoDay())
  const goods = madeGoods(run, asked)
  const { made, sold } = goods
  // Or he would wonder later why there are fewer than he had made.
  const note = run.note.trim() || (sold > 0 ? `صُنع ${made}، وخُصم منها ما بيع من قبل` : '')
  const soldBefore = sold > 0 ? { qty: sold } : { qty: asked, areOthers: true as const }
  await saveProduction({ id, date, note, productId, qty: made, ...(asked > 0 && { soldBefore }) })
  return goods
}

export function madeNotice(goods: MadeGoods, name: string): Notice {
  const made = `${goods.made} من «${name}»`
  const left = leftOf(goods)
  if (left === 0) return { tone: 'paid', lines: [`صنعت ${made} وبيعت كلها، فلم يُضف شيء إلى المخزون.`] }
  const sold = goods.sold > 0 ? [`بيع منها ${goods.sold}، فأُضيف الباقي إلى المخزون: ${left}.`] : []
  return { tone: 'paid', lines: [`سُجّل إنتاج ${made}.`, ...sold] }
}

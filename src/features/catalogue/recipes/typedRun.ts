/** A production run as it is typed. */
import { saveProduction } from '@/books/stock/production'
import type { Product } from '@/core/catalogue/product'
import { newId, type RecordId } from '@/core/records/record'
import type { SoldBeforeRuns } from '@/core/stock/soldBefore'
import { type IsoDay, isoDay } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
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
  /** Whether what was sold on the day before is among them as well. Absent until he answers. */
  readonly includesDayBefore?: boolean
  /** How often a save has waited for an answer. */
  readonly waits?: number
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

/** Absent where only he knows: fewer than were sold may be one of the day's batches, or ahead for tomorrow. */
export function likelyAnswer({ qty, date }: TypedRun, before: SoldBeforeRuns): true | undefined {
  // Of what was made on an earlier day, some may have been sold on each day since.
  const isOfEarlierDay = date !== undefined && date < isoDay()
  return parseQty(qty) >= before.qty || before.wereMade || isOfEarlierDay || undefined
}

export const isUnanswered = (run: TypedRun, before: SoldBeforeRuns): boolean =>
  parseQty(run.qty) > 0 &&
  ((run.includesSold === undefined && !likelyAnswer(run, before)) ||
    (run.includesDayBefore === undefined && mayIncludeDayBefore(run, before)))

/** Without what was sold on the day before. */
function madeSinceItsDay(run: TypedRun, before: SoldBeforeRuns): MadeGoods {
  const made = roundQty(parseQty(run.qty))
  const includesSold = run.includesSold ?? likelyAnswer(run, before)
  return { made, sold: includesSold ? Math.min(made, before.qty) : 0 }
}

/** Only what is left after the sales of its own day can have been for those of the day before. */
export function mayIncludeDayBefore(run: TypedRun, before: SoldBeforeRuns): boolean {
  const { made, sold } = madeSinceItsDay(run, before)
  return before.withDayBefore !== undefined && made > sold && sold === before.qty
}

/** Absent unless he says that these were made for the day before as well. */
export const soldWithDayBefore = (run: TypedRun, before: SoldBeforeRuns) =>
  run.includesDayBefore && mayIncludeDayBefore(run, before) ? before.withDayBefore : undefined

export function madeGoods(run: TypedRun, before: SoldBeforeRuns): MadeGoods {
  const goods = madeSinceItsDay(run, before)
  const inAll = soldWithDayBefore(run, before)
  return inAll ? { ...goods, sold: Math.min(goods.made, inAll.qty) } : goods
}

export const leftOf = ({ made, sold }: MadeGoods): Quantity => roundQty(made - sold)

const soldBeforeNow = (productId: RecordId, { date = isoDay() }: TypedRun) =>
  useSoldBeforeRuns.read(productId, date)

/** Whether its save has to wait until he says whether these were sold before. The form then leads him to the question. */
export function asksOfSold(
  productId: RecordId,
  run: TypedRun,
  onChange: (fields: Partial<TypedRun>) => void,
): boolean {
  const isAsked = isUnanswered(run, soldBeforeNow(productId, run))
  if (isAsked) onChange({ waits: (run.waits ?? 0) + 1 })
  return isAsked
}

export async function recordRun(productId: RecordId, run: TypedRun): Promise<MadeGoods> {
  const { id, date } = run
  const before = soldBeforeNow(productId, run)
  // Another phone's sales may have come in since he pressed.
  refuseIf(isUnanswered(run, before) ? 'قل أولًا هل هذه الكمية مما بيع أو استُعمل من قبل.' : null)
  const goods = madeGoods(run, before)
  const { made, sold } = goods
  const { qty, since } = soldWithDayBefore(run, before) ?? before
  // Or he would wonder later why there are fewer than he had made.
  const note = run.note.trim() || (sold > 0 ? `صُنع ${made}، وخُصم منها ما بيع أو استُعمل من قبل` : '')
  // Where another run of the day has told of all that was sold, these are of the rest as well: it may turn out to be typed twice.
  const isOfRest = sold > 0 || qty === 0
  const told = isOfRest ? { qty: sold } : { qty, areOthers: true as const }
  const soldBefore = { ...told, ...(since && { since }) }
  const isToldOf = qty > 0 || before.wereMade
  await saveProduction({ id, date, note, productId, qty: made, ...(isToldOf && { soldBefore }) })
  return goods
}

/** What has no price is an ingredient, and goes into other goods. */
export const goneWords = ({ salePrice }: Pick<Product, 'salePrice'>) =>
  salePrice > 0 ? { was: 'بيع', were: 'بيعت' } : { was: 'استُعمل', were: 'استُعملت' }

export function madeNotice(goods: MadeGoods, product: Product): Notice {
  const made = `${goods.made} من «${product.name}»`
  const left = leftOf(goods)
  const { was, were } = goneWords(product)
  if (left === 0) return { tone: 'paid', lines: [`صنعت ${made} و${were} كلها، فلم يُضف شيء إلى المخزون.`] }
  const gone = goods.sold > 0 ? [`${was} منها ${goods.sold}، فأُضيف الباقي إلى المخزون: ${left}.`] : []
  return { tone: 'paid', lines: [`سُجّل إنتاج ${made}.`, ...gone] }
}

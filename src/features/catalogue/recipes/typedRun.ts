/** A production run as it is typed. */
import { saveProduction } from '@/books/stock/production'
import { newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, roundQty } from '@/core/values/units'
import type { Notice } from '@/ui/notices/NoticeRow'

export type TypedRun = {
  /** The run's own: a second press makes nothing more. */
  readonly id: RecordId
  readonly qty: string
  /** Absent until another day than today is chosen. */
  readonly date?: IsoDay
  readonly note: string
}

export const blankRun = (): TypedRun => ({ id: newId(), qty: '', note: '' })

/** Closing its form would lose something. */
export function isRunTyped(run: TypedRun | undefined): run is TypedRun {
  return Boolean(run?.qty.trim() || run?.note.trim())
}

/** As it reads once its product is counted in another unit, if it is. */
export const recountedRun = (run: TypedRun, unitsInOne: number | undefined): TypedRun =>
  unitsInOne && run.qty.trim() ? { ...run, qty: String(roundQty(parseQty(run.qty) * unitsInOne)) } : run

/** Gives what was made. */
export async function recordRun(productId: RecordId, { qty: typed, ...run }: TypedRun): Promise<Quantity> {
  const qty = parseQty(typed)
  await saveProduction({ ...run, productId, qty })
  return qty
}

export function madeNotice(made: Quantity, name: string): Notice {
  return { tone: 'paid', lines: [`سُجّل إنتاج ${roundQty(made)} من «${name}».`] }
}

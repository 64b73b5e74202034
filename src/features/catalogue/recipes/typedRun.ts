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

/** Gives what was made. `unitsInOne` is for a product that has been counted in another unit since it was typed. */
export async function recordRun(
  productId: RecordId,
  { qty: typed, ...run }: TypedRun,
  unitsInOne = 1,
): Promise<Quantity> {
  const qty = parseQty(typed) * unitsInOne
  await saveProduction({ ...run, productId, qty })
  return qty
}

export function madeNotice(made: Quantity, name: string): Notice {
  return { tone: 'paid', lines: [`سُجّل إنتاج ${roundQty(made)} من «${name}».`] }
}

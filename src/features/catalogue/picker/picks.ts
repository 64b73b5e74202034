/** What the product picker hands back, and how it lands on the lines of whichever editor opened it. */

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { parseMoney } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { isAlike } from '@/store/views/likeness'
import type { FocusTarget } from './usePickFocus'

export type ProductPick = {
  readonly name: string
  /** Absent for an item that was typed and is not in the catalogue. */
  readonly product?: Product
  readonly qty: number
  /** The typed item is to be kept in the catalogue. */
  readonly toCatalogue?: boolean
}

/** What these rules read of an editor's line. Its other fields pass through. */
export type PickLine = {
  readonly key: string
  readonly name: string
  readonly productId?: RecordId
  readonly qty?: string | number
  /** The price as the catalogue filled it in. One that differs was typed by hand. */
  readonly auto?: string
  readonly unit?: string
  readonly pack?: { readonly unit?: string }
  readonly units?: readonly unknown[]
}

type Landing = {
  /** The further picks go after the last line instead of after the landed one. */
  readonly append?: boolean
  /** The field that holds the typed price: a purchase calls it "cost". */
  readonly price?: string
}

export function isBlankLine({ name }: Pick<PickLine, 'name'>): boolean {
  return name.trim() === ''
}

const isUntouched = <Line extends PickLine>(line: Line, blank: Line) =>
  isAlike({ ...line, key: blank.key }, blank, 1)

/** The walk of the "next" key adds lines that nobody has touched. */
export function touchedLines<Line extends PickLine>(lines: readonly Line[], blank: Line): readonly Line[] {
  return lines.filter((line) => !isUntouched(line, blank))
}

/** The first pick takes the place of the line with this key, and is expected to carry that key. */
export function landPicks<Line extends PickLine>(
  lines: readonly Line[],
  key: string,
  picks: readonly Line[],
  options: Landing | boolean = {},
): readonly Line[] {
  const { append, price = 'price' }: Landing = typeof options === 'boolean' ? { append: options } : options
  const place = lines.findIndex((line) => line.key === key)
  const line = lines[place]
  const [first, ...further] = picks
  if (!line || !first) return lines

  const landed = landedOn(line, first, further.length === 0, price)
  const [before, after] = [lines.slice(0, place), lines.slice(place + 1)]
  return append ? [...before, landed, ...after, ...further] : [...before, landed, ...further, ...after]
}

function landedOn<Line extends PickLine>(line: Line, pick: Line, isOnlyPick: boolean, price: string): Line {
  if (line.productId && line.productId === pick.productId) return line
  if (!isOnlyPick || !mergesInto(line, pick)) return pick

  // One that was cleared, or is 0, would leave the product out of the document.
  const keepsQty = !pick.units && String(pick.qty) === '1' && parseQty(String(line.qty)) > 0
  return {
    ...pick,
    ...(keepsQty && { qty: line.qty }),
    ...(keepsPrice(line, pick, price) && { [price]: textIn(line, price) }),
  }
}

/**
 * A quantity or price typed for cartons means nothing for single pieces, nor for numbered devices. What was typed on a line
 * without a name is meant for whatever is chosen then.
 */
function mergesInto(line: PickLine, pick: PickLine): boolean {
  return isBlankLine(line) || (!pick.units && (!pick.productId || unitOf(line) === unitOf(pick)))
}

/** Whether the price on the line is the user's own, or the only one there is. */
export function keepsPrice(line: PickLine, pick: PickLine, field = 'price'): boolean {
  const typed = textIn(line, field)
  if (parseMoney(typed) <= 0) return false
  return parseMoney(textIn(pick, field)) <= 0 || !line.productId || typed !== line.auto
}

/** Where the keyboard goes after a pick: to a price that is missing, else to the quantity of a single pick. */
export function focusOn<Line extends { readonly key: string }>(
  picked: readonly Line[],
  isUnpriced: (line: Line) => boolean,
): FocusTarget | undefined {
  const unpriced = picked.find(isUnpriced)
  if (unpriced) return { key: unpriced.key, field: 'price' }
  const [only] = picked
  return only && picked.length === 1 ? { key: only.key, field: 'qty' } : undefined
}

/** For a line that was added only to be picked for, and was not. The last line always stays. */
export function dropWalkedBlank<Line extends PickLine>(
  lines: readonly Line[],
  key: string,
  blank: Line,
): readonly Line[] {
  return lines.length > 1 ? lines.filter((line) => line.key !== key || !isUntouched(line, blank)) : lines
}

function unitOf({ pack, unit }: PickLine): string | undefined {
  return pack?.unit || unit || undefined
}

function textIn(line: PickLine, field: string): string | undefined {
  const value: unknown = Reflect.get(line, field)
  return typeof value === 'string' ? value : undefined
}

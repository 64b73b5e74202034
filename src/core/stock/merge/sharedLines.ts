/**
 * Why the merge of two numbered products can't be taken back yet: devices of both have left on one line, and apart again it can
 * only be of one of them.
 */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { byId, NO_ROWS } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import type { SoldUnitRef } from '@/core/stock/serials'
import { isMergedFrom, type MergedLine } from './mergedLine'

type DeviceLine = MergedLine & { readonly units?: readonly SoldUnitRef[] }

export function sharedLineProblem(
  { invoices = NO_ROWS, purchaseReturns = NO_ROWS, stockMoves = NO_ROWS, serialUnits }: Books,
  drop: Pick<Product, 'id' | 'mergedIds'>,
): string | null {
  /** Of the devices on such a line, those that have to leave it: the ones that would go back, if there are any. */
  function misplacedOn(lines: readonly DeviceLine[]): string | undefined {
    for (const line of lines) {
      const { units = NO_ROWS } = line
      const own = units.filter(({ id }) => isMergedFrom(drop, byId(serialUnits).get(id) ?? {}))
      const isShared = isMergedFrom(drop, line) ? own.length < units.length : own.length > 0
      // Its own pieces may have no number, and stand beside devices of the other product.
      if (isShared) return (own.length > 0 ? own : units).map(({ serial }) => serial).join('، ')
    }
  }

  // A sale before what came back of it: that follows its lines.
  for (const { number, items } of [...invoices].sort(oldestFirst)) {
    const serials = misplacedOn(items)
    if (serials) {
      return `في الفاتورة رقم ${number} سطر يجمع أجهزة الصنفين. اجعل هذه الأجهزة في سطر وحدها (${serials})، ثم أعد المحاولة.`
    }
  }
  const serials = misplacedOn([...purchaseReturns.flatMap(({ items }) => items), ...stockMoves])
  return serials
    ? `أُرجعت أجهزة الصنفين معًا إلى المورّد أو أُتلفت معًا (${serials}). احذف ذلك واكتب كل صنف وحده، ثم أعد المحاولة.`
    : null
}

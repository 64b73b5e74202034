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
  drop: Pick<Product, 'id' | 'mergedIds' | 'name'>,
): string | null {
  /** The devices that would go back, where the line would not, or would take others along. */
  function ownOnShared(lines: readonly DeviceLine[]): string | undefined {
    for (const line of lines) {
      const { units = NO_ROWS } = line
      const own = units.filter(({ id }) => isMergedFrom(drop, byId(serialUnits).get(id) ?? {}))
      const isShared = isMergedFrom(drop, line) ? own.length < units.length : own.length > 0
      if (isShared) return own.map(({ serial }) => serial).join('، ')
    }
  }

  // A sale before what came back of it: that follows its lines.
  for (const { number, items } of [...invoices].sort(oldestFirst)) {
    const own = ownOnShared(items)
    if (own) {
      return `في الفاتورة رقم ${number} سطر يجمع أجهزة الصنفين. اجعل أجهزة «${drop.name}» (${own}) في سطر وحدها، ثم أعد المحاولة.`
    }
  }
  const own = ownOnShared([...purchaseReturns.flatMap(({ items }) => items), ...stockMoves])
  return own
    ? `أُرجعت أجهزة «${drop.name}» (${own}) إلى المورّد أو أُتلفت مع أجهزة الصنف الآخر. احذف ذلك واكتب كل صنف وحده، ثم أعد المحاولة.`
    : null
}

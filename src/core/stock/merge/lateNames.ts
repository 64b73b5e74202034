/** What still names a merged product: written by a phone that had not heard of the merge, or put off for want of a line. */
import type { RecordOf } from '@/core/books'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MergedInto } from './mergedInto'
import { MERGE_CORE_COLLECTIONS } from './mergeProblem'
import { MERGE_MODULE_COLLECTIONS, type MergeBooks } from './mergeRecord'

/** The lists in which a merged product may be named: all that a merge reads and rewrites. */
export const NAMING_COLLECTIONS = [...MERGE_CORE_COLLECTIONS, ...MERGE_MODULE_COLLECTIONS] as const

type Rewritten = (typeof NAMING_COLLECTIONS)[number]

type Naming = { readonly productId?: RecordId }

type Say = (id: RecordId | undefined) => void

const own = ({ productId }: Naming, say: Say) => say(productId)
const inLines = (lines: Rows<Naming>, say: Say) => {
  for (const { productId } of lines ?? NO_ROWS) say(productId)
}
const inMaps = (maps: readonly (object | undefined)[], say: Say) => {
  for (const map of maps) Object.keys(map ?? {}).forEach(say)
}

/** Says which products a record names. */
const NAMED_IN: { readonly [Name in Rewritten]: (row: RecordOf<Name>, say: Say) => void } = {
  catalog: ({ recipe }, say) => inLines(recipe?.lines, say),
  stockMoves: own,
  purchases: ({ items }, say) => inLines(items, say),
  invoices({ items }, say) {
    inLines(items, say)
    for (const { recipe } of items) inLines(recipe?.uses, say)
  },
  recurring: ({ lines }, say) => inLines(lines, say),
  batches: own,
  serialUnits: own,
  styles: ({ variants }, say) => inLines(variants, say),
  promotions: ({ scope }, say) => scope.productIds?.forEach(say),
  priceLists: ({ prices, packPrices }, say) => inMaps([prices, packPrices], say),
  vanLoads: ({ load, back }, say) => inMaps([load, back], say),
  menu: ({ sizes }, say) => inLines(sizes, say),
  modifierGroups({ options }, say) {
    inLines(options, say)
    for (const { omit } of options) say(omit)
  },
  purchaseReturns: ({ items }, say) => inLines(items, say),
  siteIssues: ({ lines }, say) => inLines(lines, say),
  workOrders: ({ lines }, say) => inLines(lines, say),
  documents({ refs }, say) {
    for (const ref of refs) say(ref.replace(/^product:/, ''))
  },
}

/** The merged products that these records name. One pass, however many were ever merged. */
export function namedLate(books: MergeBooks, merged: MergedInto): ReadonlySet<RecordId> {
  const late = new Set<RecordId>()
  if (merged.size === 0) return late
  const say: Say = (id) => {
    if (id && merged.has(id)) late.add(id)
  }
  function look<Name extends Rewritten>(name: Name): void {
    for (const row of (books[name] ?? NO_ROWS) as readonly RecordOf<Name>[]) NAMED_IN[name](row, say)
  }
  for (const name of NAMING_COLLECTIONS) look(name)
  return late
}

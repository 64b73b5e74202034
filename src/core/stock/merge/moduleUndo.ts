/** Pointing what a merge rewrote back at the product that it dropped, wherever it still says what the merge wrote. */
import type { MenuEntry } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { roundQty } from '@/core/values/units'
import type { VanLoad } from '@/core/wholesale/vanLoads'
import { asParted, isMergedFrom, type MergedLine } from './mergedLine'
import {
  isSameStored,
  type MergeBooks,
  type MergeModule,
  type ModuleNotes,
  type ModuleWrites,
  type ReferencePatch,
  type VanNote,
} from './mergeRecord'
import { movedMenuRow, swapOptionsAt } from './moduleReferences'
import { type ByProduct, pricesBack, withoutKey } from './prices'

type Identified = { readonly id: RecordId }

type Dropped = Pick<Product, 'id' | 'mergedIds'>

/**
 * The rows that say that they were the dropped product's, or else those at the noted places. Nothing where none of them names
 * the kept one any more.
 */
export function swapBackLines<Row extends MergedLine>(
  rows: readonly Row[] | undefined,
  at: readonly number[],
  keepId: RecordId,
  drop: Dropped,
): readonly Row[] | undefined {
  // One marked row is enough to make the noted places count for nothing in the whole list, since
  // places shift as soon as a row is put in or taken out before them.
  const isMarked = rows?.some((row) => isMergedFrom(drop, row))
  // A row that bears the mark of some other product stays with the kept one, even at a noted
  // place.
  const isBack = (row: Row, place: number) =>
    row.productId === keepId && (isMarked ? isMergedFrom(drop, row) : !row.mergedFrom && at.includes(place))
  if (!rows?.some(isBack)) return undefined
  return rows.map((row, place) => (isBack(row, place) ? asParted(row, drop.id) : row))
}

/**
 * Builds the writes and carries none of them out. The helpers inside push to one shared list of
 * patches, so the order of their calls is its order. Each patch is worked out from the books as
 * they were passed in, not from a patch before it.
 */
export function moduleUndo(
  books: MergeBooks,
  merge: ModuleNotes,
  keepId: RecordId,
  drop: Dropped,
): ModuleWrites {
  const { id: dropId } = drop
  const patches: ReferencePatch[] = []

  function undo<Row extends Identified, Note extends Identified>(
    coll: MergeModule,
    records: readonly Row[] | undefined,
    notes: readonly Note[] | undefined,
    patchOf: (record: Row, note: Note) => object | undefined,
  ): void {
    // The notes lead here, so a record without one isn't looked at. A record that is gone since,
    // or for which patchOf finds nothing or gives an empty object, gets no patch.
    for (const note of notes ?? NO_ROWS) {
      const record = byId(records).get(note.id)
      const patch = record && patchOf(record, note)
      if (patch && Object.keys(patch).length > 0) patches.push({ coll, id: note.id, patch })
    }
  }

  /** Also what came with the dropped product's bills since. */
  function undoOwn<Row extends Identified & MergedLine>(
    coll: MergeModule,
    records: Rows<Row>,
    noted: readonly RecordId[] = NO_ROWS,
  ): void {
    const known = new Set(noted)
    // The rows stand in for their own notes, so that those the merge never noted are looked at as
    // well.
    undo(coll, records, records, (row) => {
      if (row.productId !== keepId || !(known.has(row.id) || isMergedFrom(drop, row))) return undefined
      const { productId, mergedFrom } = asParted<MergedLine>(row, dropId)
      // Only these two fields are written, so whatever else was changed on the row since stays.
      return { productId, mergedFrom }
    })
  }
  // Without rows to swap this comes out as an empty object, which undo skips.
  const swapBack = <Row extends MergedLine>(
    field: string,
    rows: readonly Row[] | undefined,
    at: readonly number[],
  ) => withoutAbsent({ [field]: swapBackLines(rows, at, keepId, drop) })

  /** Also on papers from after the merge, whose lines say themselves whose goods they were. */
  function undoLines<List extends string>(
    coll: MergeModule,
    records: Rows<Identified & { readonly [Name in List]?: readonly MergedLine[] }>,
    notes: ModuleNotes['workOrders'],
    list: List,
  ): void {
    // A paper without a note gets no places, so only its marked lines can go back.
    undo(coll, records, records, (row) =>
      swapBack(list, row[list], byId(notes).get(row.id)?.lines ?? NO_ROWS),
    )
  }

  undoOwn('batches', books.batches, merge.batches)
  undoOwn('serialUnits', books.serialUnits, merge.serialUnits)
  undo('styles', books.styles, merge.styles, ({ variants }, { cells }) =>
    swapBack('variants', variants, cells),
  )
  // The ids lie inside the scope, so the patch carries all of it, with its other parts as they are
  // now.
  undo('promotions', books.promotions, merge.promotions, ({ scope }, { keepToo }) => {
    const productIds = entriesBack(scope.productIds, keepId, dropId, keepToo)
    return productIds && { scope: { ...scope, productIds } }
  })
  undo('priceLists', books.priceLists, merge.priceLists, (list, note) =>
    pricesBack(list, note, { keepId, dropId }),
  )
  undo('vanLoads', books.vanLoads, merge.vanLoads, (van, note) => loadsBack(van, note, keepId, dropId))
  undo('menu', books.menu, merge.menuSizes, ({ sizes }, { at }) => swapBack('sizes', sizes, at))
  // Compared with what is stored, so that options which come out the same cause no patch.
  undo('modifierGroups', books.modifierGroups, merge.modifierGroups, ({ options }, places) => {
    const back = swapOptionsAt(options, places, keepId, dropId)
    return isSameStored(options, back) ? undefined : { options: back }
  })
  undoLines('purchaseReturns', books.purchaseReturns, merge.purchaseReturns, 'items')
  undoLines('siteIssues', books.siteIssues, merge.siteIssues, 'lines')
  undoLines('workOrders', books.workOrders, merge.workOrders, 'lines')
  undo('documents', books.documents, merge.documents, ({ refs }, { keepToo }) =>
    withoutAbsent({ refs: entriesBack(refs, `product:${keepId}`, `product:${dropId}`, keepToo) }),
  )

  const { menuRow, menuMoved } = merge
  // A row that the dropped product has on the menu by now is not overwritten with the noted one.
  const isTaken = byId(books.menu).has(dropId)
  const kept = byId(books.menu).get(keepId)
  // The kept product's row goes only if the merge had moved it there and its settings are still
  // those of the copy.
  const isUntouched = menuRow && menuMoved && kept && isAsCopied(kept, movedMenuRow(menuRow, keepId, dropId))
  return withoutAbsent({
    patches,
    menuPut: isTaken ? undefined : menuRow,
    menuRemove: isUntouched ? keepId : undefined,
  })
}

/** Nothing where the list was changed since, so that it names the one no more, or the other again. */
function entriesBack<Entry>(
  list: readonly Entry[] = NO_ROWS,
  keep: Entry,
  drop: Entry,
  keepToo: boolean,
): readonly Entry[] | undefined {
  if (!list.includes(keep) || list.includes(drop)) return undefined
  // With keepToo the kept entry stays and the other goes to the end: [keep, x] becomes [keep, x,
  // drop]. Without it the other takes its place: [drop, x].
  return keepToo ? [...list, drop] : list.map((entry) => (entry === keep ? drop : entry))
}

function loadsBack(van: VanLoad, note: VanNote, keepId: RecordId, dropId: RecordId) {
  function back(
    loads: ByProduct<number> | undefined,
    dropped: number | undefined,
    before: number | undefined,
  ) {
    // Nothing to do where no amount was noted for the dropped product, or where the van has an
    // entry for it again.
    if (!loads || dropped === undefined || loads[dropId] !== undefined) return undefined
    // What left the van since comes off the kept product's share. If 5 and 3 became 8 and 2 are
    // gone, 6 are left: the dropped product gets its 3 back and the kept one has 3.
    const left = roundQty((loads[keepId] ?? 0) - dropped)
    const others = withoutKey(loads, keepId)
    // A zero is left out only where the kept product had no entry before the merge. Where it had
    // one, the entry stays at 0.
    const isGone = before === undefined && left === 0
    return { ...others, ...(!isGone && { [keepId]: left }), [dropId]: dropped }
  }
  return withoutAbsent({
    load: back(van.load, note.load, note.keepLoad),
    back: back(van.back, note.back, note.keepBack),
  })
}

/** Whether the kept product's row of the menu is still the copy that the merge made. */
function isAsCopied(row: MenuEntry, copy: MenuEntry): boolean {
  // Just these settings decide. A change in another field alone doesn't save the row from being
  // removed.
  const settingsOf = ({ station, sizes, groups, hidden, kitchenName, ...rest }: MenuEntry) => [
    ...[station, sizes, groups, hidden, kitchenName],
    (rest as { readonly sort?: unknown }).sort,
  ]
  return settingsOf(row).every((value, at) => isSameStored(value, settingsOf(copy)[at]))
}

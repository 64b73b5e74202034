/** Pointing all else that names a product at another: batches, devices, styles, offers, prices, vans, menu, repairs. */
import type { MenuEntry, ModifierGroup } from '@/core/catalogue/menu'
import { baseUnitOf, isResized, isSameSize, packOf, packOfCode } from '@/core/catalogue/packs'
import { isFarDearer } from '@/core/catalogue/pieceOrPack'
import { packSizeIn, unitCodes } from '@/core/catalogue/printedCodes'
import type { Product } from '@/core/catalogue/product'
import type { Promotion } from '@/core/catalogue/promotions'
import type { Attachment } from '@/core/records/attachment'
import { byId, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { convert, roundQty, sameUnit } from '@/core/values/units'
import type { VanLoad } from '@/core/wholesale/vanLoads'
import { asMerged, type MergedLine } from './mergedLine'
import type {
  MergeBooks,
  MergeModule,
  ModuleNotes,
  ModuleWrites,
  ReferencePatch,
  VanNote,
} from './mergeRecord'
import { type ByProduct, movePrices, type PlaceOf, priceChange, pricedAsBefore, withoutKey } from './prices'
import { swapLines } from './references'

type Rewrite<Note> = { readonly patch: object; readonly note: Note } | undefined

type Identified = { readonly id: RecordId }

type Lines = readonly { readonly productId?: RecordId }[] | undefined

type Places<Name extends string> = Identified & { readonly [List in Name]: readonly number[] }

/** Whether one has the prices of a carton and the other those of a piece. */
const isPricedApart = (keep: Product, drop: Product): boolean =>
  isFarDearer(keep, drop) || isFarDearer(drop, keep)

const isPackOf = ({ packs }: Product, other: Product) =>
  packOfCode(packs, { unit: baseUnitOf(other) }) !== undefined

/**
 * Whether what is said of one unit of the other product is true of the kept one: its price, and how many a pack holds. A box and a
 * piece may be two words for one thing, unless the packs or the prices of the two tell them apart.
 */
export function countedAlike(keep: Product, drop: Product): boolean {
  if (sameUnit(baseUnitOf(keep), baseUnitOf(drop))) return true
  return !isPackOf(keep, drop) && !isPackOf(drop, keep) && !isPricedApart(keep, drop)
}

/** Whether one unit of the other product costs what one of the kept does: that of a sack is none of a kilo. */
export const costedAlike = (keep: Product, drop: Product): boolean =>
  (!keep.unit || !drop.unit || sameUnit(keep.unit, drop.unit)) && countedAlike(keep, drop)

/** How many of the kept product's unit one of the other's is, as far as a pack of either tells. */
export function keptUnitsInOne(keep: Product, drop: Product): number | undefined {
  if (countedAlike(keep, drop)) return 1
  const [keepUnit, dropUnit] = [baseUnitOf(keep), baseUnitOf(drop)]
  const held = packOfCode(drop.packs, { unit: keepUnit })
  return (
    packOfCode(keep.packs, { unit: dropUnit })?.per ??
    (held && 1 / held.per) ??
    convert(1, dropUnit, keepUnit) ??
    undefined
  )
}

/** Without the two products, nothing tells their packs apart. */
function placesIn(keep: Product | undefined, drop: Product | undefined): PlaceOf {
  if (!keep || !drop) return (pack) => ({ pack })
  const units = keptUnitsInOne(keep, drop)
  const unit = baseUnitOf(drop)
  return (pack) => {
    const size = pack === undefined ? { unit, per: 1 } : packOf(drop, pack)
    // It had such a pack once, or has it by a code alone.
    if (!size) return packOfCode(keep.packs, { unit: pack ?? unit }) ? undefined : { pack }
    // A carton that nobody has sized is sold by its code alone.
    if (!units) return pack === undefined && unitCodes(drop).length > 0 ? { pack: unit } : undefined
    const per = packSizeIn(size.per, units)
    if (isSameSize(per, 1)) return {}
    if (isResized({ unit: size.unit, per }, keep.packs)) return undefined
    return { pack: packOfCode(keep.packs, { unit: size.unit })?.unit ?? size.unit }
  }
}

type MergeFacts = {
  /** The kept product as the merge leaves it. */
  readonly merged?: Product
  /** What a merge has noted of these two, where the other was named again since. */
  readonly earlier?: ModuleNotes
}

export function moduleRefs(
  books: MergeBooks,
  keepId: RecordId,
  dropId: RecordId,
  { merged, earlier }: MergeFacts = {},
): ModuleWrites & { readonly notes: ModuleNotes } {
  const patches: ReferencePatch[] = []

  /** The notes of a collection; nothing where none of its records had to change. */
  function rewrite<Row extends Identified, Note>(
    coll: MergeModule,
    records: readonly Row[] | undefined,
    change: (record: Row) => Rewrite<Note>,
  ): readonly Note[] | undefined {
    const notes: Note[] = []
    for (const record of records ?? NO_ROWS) {
      const changed = change(record)
      if (!changed) continue
      patches.push({ coll, id: record.id, patch: changed.patch })
      notes.push(changed.note)
    }
    return notes.length > 0 ? notes : undefined
  }

  const swapOwn = ({ id, productId, mergedFrom }: Identified & MergedLine) =>
    productId === dropId ? { patch: asMerged({ productId, mergedFrom }, keepId), note: id } : undefined

  /** For a list of lines. `places` is the name under which the notes tell where in it. */
  const swapIn = <Name extends string>(
    coll: MergeModule,
    records: readonly Identified[] | undefined,
    list: string,
    places: Name,
  ) =>
    rewrite(coll, records, (record) => {
      const lines = (record as Identified & { readonly [list: string]: unknown })[list] as Lines
      const swapped = swapLines(lines, dropId, keepId)
      const note = { id: record.id, [places]: swapped?.at }
      return swapped && { patch: { [list]: swapped.rows }, note: note as Places<Name> }
    })

  const [keep, drop] = [keepId, dropId].map((id) => byId(books.catalog).get(id))
  const ids = { keepId, dropId }
  const placeOf = placesIn(keep, drop)
  const moved = books.priceLists?.map((list) => movePrices(list, ids, placeOf, earlier?.priceLists))
  const isPriced = moved && keep && drop && merged
  const priced = isPriced ? pricedAsBefore(moved, { keep, drop, merged }, placeOf, books) : moved
  const menuRow = books.menu?.find(({ id }) => id === dropId)
  const menuMoved = menuRow && !books.menu?.some(({ id }) => id === keepId)
  const otherRows = books.menu?.filter(({ id }) => id !== dropId)
  const notes: ModuleNotes = {
    batches: rewrite('batches', books.batches, swapOwn),
    serialUnits: rewrite('serialUnits', books.serialUnits, swapOwn),
    styles: swapIn('styles', books.styles, 'variants', 'cells'),
    promotions: rewrite('promotions', books.promotions, (row) => swapInScope(row, keepId, dropId)),
    priceLists: rewrite('priceLists', books.priceLists, (row) =>
      priceChange(row, byId(priced).get(row.id) ?? row, ids),
    ),
    vanLoads: rewrite('vanLoads', books.vanLoads, (row) => addLoads(row, keepId, dropId)),
    menuRow,
    menuMoved,
    menuSizes: swapIn('menu', otherRows, 'sizes', 'at'),
    modifierGroups: rewrite('modifierGroups', books.modifierGroups, (row) =>
      swapOptions(row, keepId, dropId),
    ),
    purchaseReturns: swapIn('purchaseReturns', books.purchaseReturns, 'items', 'lines'),
    siteIssues: swapIn('siteIssues', books.siteIssues, 'lines', 'lines'),
    workOrders: swapIn('workOrders', books.workOrders, 'lines', 'lines'),
    documents: rewrite('documents', books.documents, (row) => swapRef(row, keepId, dropId)),
  }
  return withoutAbsent({
    patches,
    menuPut: menuRow && menuMoved ? movedMenuRow(menuRow, keepId, dropId) : undefined,
    menuRemove: menuRow?.id,
    notes: withoutAbsent(notes),
  })
}

/** The dropped product's row of the menu as the kept one takes it over. */
export function movedMenuRow(row: MenuEntry, keepId: RecordId, dropId: RecordId): MenuEntry {
  const sizes = swapLines(row.sizes, dropId, keepId)?.rows
  return { ...row, id: keepId, ...(sizes && { sizes }) }
}

/** The list with one entry in the place of another, which is only taken out where both stand in it. */
function swapEntry<Entry>(list: readonly Entry[], from: Entry, to: Entry) {
  const keepToo = list.includes(to)
  const entries = keepToo
    ? list.filter((entry) => entry !== from)
    : list.map((entry) => (entry === from ? to : entry))
  return { entries, keepToo }
}

function swapInScope({ id, scope }: Promotion, keepId: RecordId, dropId: RecordId) {
  if (!scope.productIds?.includes(dropId)) return undefined
  const { entries: productIds, keepToo } = swapEntry(scope.productIds, dropId, keepId)
  return { patch: { scope: { ...scope, productIds } }, note: { id, keepToo } }
}

function swapRef({ id, refs }: Attachment, keepId: RecordId, dropId: RecordId) {
  if (!refs.includes(`product:${dropId}`)) return undefined
  const { entries, keepToo } = swapEntry(refs, `product:${dropId}`, `product:${keepId}`)
  return { patch: { refs: entries }, note: { id, keepToo } }
}

function addLoads({ id, load, back }: VanLoad, keepId: RecordId, dropId: RecordId) {
  const added = (loads: ByProduct<number> | undefined) =>
    loads?.[dropId] === undefined
      ? undefined
      : { ...withoutKey(loads, dropId), [keepId]: roundQty((loads[keepId] ?? 0) + loads[dropId]) }
  const patch = withoutAbsent({ load: added(load), back: added(back) })
  if (!patch.load && !patch.back) return undefined
  return {
    patch,
    note: withoutAbsent<VanNote>({
      id,
      load: load[dropId],
      keepLoad: patch.load && load[keepId],
      back: back?.[dropId],
      keepBack: patch.back && back?.[keepId],
    }),
  }
}

function swapOptions({ id, options }: ModifierGroup, keepId: RecordId, dropId: RecordId) {
  const placesOf = (field: 'productId' | 'omit') =>
    options.flatMap((option, at) => (option[field] === dropId ? at : NO_ROWS))
  const note = { id, options: placesOf('productId'), omits: placesOf('omit') }
  if (note.options.length + note.omits.length === 0) return undefined
  return { patch: { options: swapOptionsAt(options, note, dropId, keepId) }, note }
}

type OptionPlaces = { readonly options: readonly number[]; readonly omits: readonly number[] }

/** Those of the noted places that still name the one product name the other. */
export function swapOptionsAt(
  options: ModifierGroup['options'],
  places: OptionPlaces,
  from: RecordId,
  to: RecordId,
): ModifierGroup['options'] {
  return options.map((option, at) => ({
    ...option,
    ...(places.options.includes(at) && option.productId === from && { productId: to }),
    ...(places.omits.includes(at) && option.omit === from && { omit: to }),
  }))
}

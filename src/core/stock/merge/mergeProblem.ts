/** Why two products may not become one. */
import type { Product } from '@/core/catalogue/product'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { hasRecipe } from '@/core/catalogue/recipes'
import { styleIndex } from '@/core/catalogue/styles'
import type { CounterOrder, OrderLine } from '@/core/food/order'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { periodLockProblem } from '@/core/values/refusal'
import { recipesAfter } from './mergePlan'
import type { MergeBooks } from './mergeRecord'
import { hasIngredient } from './references'

/** Without these, the merge would leave some of what names the product behind. */
export const MERGE_CORE_COLLECTIONS = ['catalog', 'stockMoves', 'purchases', 'invoices', 'recurring'] as const

/**
 * Told while a core collection is undefined. An empty one passes, since a shop may have no
 * invoices yet.
 */
export const MERGE_STILL_LOADING = 'لم تكتمل قراءة الأصناف والحركات بعد. حاول بعد لحظة.'

/**
 * Only told once the catalogue is there, so an id that isn't found means a product that is gone,
 * not one still to come.
 */
export const PRODUCT_GONE = 'أحد الصنفين لم يعد موجودًا في الأصناف.'

type MergeTerms = {
  readonly today: IsoDay
  /**
   * Left out where no period is closed.
   */
  readonly closedThrough?: IsoDay
  /** The business writes serial numbers. */
  readonly hasNumbers: boolean
}

/** The first reason that there is, as its sentence. */
export function mergeProblem(
  books: MergeBooks,
  keepId: RecordId,
  dropId: RecordId,
  { today, closedThrough, hasNumbers }: MergeTerms,
): string | null {
  // Asked before the books are looked at, so that a form with nothing chosen yet, or the same
  // product twice, gets this answer even while lists load.
  if (!keepId || !dropId || keepId === dropId) return 'اختر صنفين مختلفين للدمج.'
  if (!MERGE_CORE_COLLECTIONS.every((name) => books[name])) return MERGE_STILL_LOADING
  const keep = byId(books.catalog).get(keepId)
  const drop = byId(books.catalog).get(dropId)
  if (!keep || !drop) return PRODUCT_GONE
  // `??` goes on only past null, so the first sentence found wins and later checks don't run. The
  // period is asked about for today because the moves that a merge adds are dated today or later.
  return (
    periodLockProblem(today, closedThrough) ??
    recipeRingProblem(books, keep, drop) ??
    (hasNumbers ? serialProblem(keep, drop) : null) ??
    styleProblem(books, keep, drop) ??
    menuProblem(books, keep, drop) ??
    openOrderProblem(books, drop)
  )
}

function recipeRingProblem({ catalog }: MergeBooks, keep: Product, drop: Product): string | null {
  const ofItself = (part: Product, whole: Product) =>
    `لا يمكن الدمج: «${part.name}» من مكونات «${whole.name}»، فيصير الصنف من مكونات نفسه.`
  // Both directions are refused before the recipes are rewritten. `recipesAfter` leaves the kept
  // product's own lines as they are, so a line for the dropped product would stay in it and name a
  // product that is gone.
  if (hasIngredient(keep, drop.id)) return ofItself(drop, keep)
  if (hasIngredient(drop, keep.id)) return ofItself(keep, drop)

  // Catches rings through a third product. If the kept one is made of cake and cake of the dropped
  // one, cake's line is renamed to the kept one, and each then needs the other. Only the kept
  // product and those with a renamed line are asked, so a ring elsewhere in the catalogue doesn't
  // stop this merge.
  const after = recipesAfter(catalog, { keep, drop })
  const turnsRound = after.catalog.some(
    (product) =>
      after.touched.has(product.id) && hasRecipe(product) && recipeCost(product, after.catalog).cycle,
  )
  return turnsRound ? 'لا يمكن الدمج: ستدور المكونات في حلقة بعد الدمج.' : null
}

function serialProblem(keep: Product, drop: Product): string | null {
  // The negations make a missing flag equal to false. Two products that both lack serial numbers
  // pass, however that is stored.
  if (!keep.serialized === !drop.serialized) return null
  const [numbered, other] = keep.serialized ? [keep, drop] : [drop, keep]
  return `لا يمكن الدمج: «${numbered.name}» يُباع برقم تسلسلي و«${other.name}» لا يُباع به. اجعل الصنفين بالطريقة نفسها ثم ادمج.`
}

function styleProblem({ styles }: MergeBooks, keep: Product, drop: Product): string | null {
  // Undefined for a product that is no variant of any style. One such product is enough to pass,
  // as the merged product then belongs to one style at most.
  const [ofKeep, ofDrop] = [keep, drop].map(({ id }) => styleIndex(styles).get(id)?.style)
  if (!ofKeep || !ofDrop) return null
  return ofKeep === ofDrop
    ? `لا يمكن الدمج: «${drop.name}» و«${keep.name}» مقاسان أو لونان مختلفان من الموديل «${ofKeep.name}».`
    : `لا يمكن الدمج: «${drop.name}» و«${keep.name}» من موديلين مختلفين، «${ofDrop.name}» و«${ofKeep.name}».`
}

function menuProblem({ menu, catalog }: MergeBooks, keep: Product, drop: Product): string | null {
  const isSizeOf = (sizes: readonly { readonly productId: RecordId }[] | undefined, { id }: Product) =>
    !!sizes?.some(({ productId }) => productId === id)
  // One entry that lists both would end up offering the same product as two of its sizes.
  const dish = menu?.find(({ sizes }) => isSizeOf(sizes, keep) && isSizeOf(sizes, drop))
  if (dish) {
    // A menu entry has the id of its product, which may have left the catalogue while the entry
    // stayed. The sentence then speaks of a dish without naming it.
    const name = byId(catalog).get(dish.id)?.name
    const ofWhat = name === undefined ? 'صنف واحد' : `«${name}»`
    return `لا يمكن الدمج: «${drop.name}» و«${keep.name}» حجمان مختلفان من ${ofWhat} في المنيو.`
  }
  // Two entries become one, and the sizes of the one that goes would have no place beside the kept
  // one's settings. It passes if the dropped product has no sizes, or if the kept one has no entry
  // of its own.
  if (!byId(menu).get(drop.id)?.sizes?.length || !byId(menu).has(keep.id)) return null
  return `لا يمكن الدمج: لـ«${drop.name}» أحجام في المنيو، ولـ«${keep.name}» إعداد خاص به في المنيو. احذف أحجام «${drop.name}» أو انقلها إلى «${keep.name}» ثم ادمج.`
}

/** Whoever makes or bills the order still asks for the product that would be gone. */
function openOrderProblem({ orders }: MergeBooks, { id, name }: Product): string | null {
  const namesIt = (row: { readonly productId?: RecordId }) => row.productId === id
  // The product may be the line itself, one of its options or one of its parts. A voided line asks
  // for nothing any more, and neither do its options and parts.
  const asksForIt = (line: OrderLine) =>
    !line.void && [line, ...(line.options ?? NO_ROWS), ...(line.parts ?? NO_ROWS)].some(namesIt)
  const order = orders?.find(
    ({ status, lines }: CounterOrder) => status === 'open' && Object.values(lines).some(asksForIt),
  )
  if (!order) return null
  // Names the first open order found. After that one is paid or cancelled, another may still stand
  // in the way, and the next try names it.
  return `لا يمكن الدمج الآن: «${name}» في الطلب المفتوح رقم ${order.number}. ادمج بعد دفع الطلب أو إلغائه.`
}

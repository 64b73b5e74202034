/** What the pages of the catalogue ask of several collections at once. */
import { purchasesToName } from '@/core/accounting/firstGoods'
import { costInDoubt, firstCostsBefore } from '@/core/accounting/mistypedCost'
import { lastTyped } from '@/core/accounting/mistypedQuantity'
import { typedGoods } from '@/core/accounting/typedGoods'
import { deleteImpact } from '@/core/catalogue/deleteImpact'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { latestMoves, productFile } from '@/core/reports/productFile'
import { stockValue } from '@/core/reports/stockFigures'
import { ASKED_FOR_DAYS, foundBefore } from '@/core/stock/foundGoods'
import type { SerialUnit } from '@/core/stock/serials'
import { NONE_SOLD, soldBeforeRuns } from '@/core/stock/soldBefore'
import { movesOfProduct } from '@/core/stock/stockMove'
import { purchaseRoom, unbilledUnit, unitsInStock } from '@/core/stock/unitStates'
import { addDays, type IsoDay, type IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Quantity } from '@/core/values/units'
import { productsNow, productsToValue } from './kept/products'
import { unitStates } from './serialUnits'
import { costScope } from './takings'
import { type ViewBooks, viewHook } from './view'

/** Absent while anything that it adds up is loading. */
export const useProductFile = viewHook((books, productId: RecordId) => {
  const { catalog, invoices, purchases, stockMoves, customers, suppliers, today } = books
  if (!invoices || !purchases || !stockMoves) return undefined
  const documents = { catalog, invoices, purchases, stockMoves, customers, suppliers }
  return productFile(productId, documents, today, costScope(books))
})

export const useLatestMoves = viewHook(({ catalog, stockMoves }, productId: RecordId, most: number) =>
  latestMoves(productId, { catalog, stockMoves }, most),
)

/** All that came and went of a product. */
export const useMovesOf = viewHook(({ stockMoves }, productId: RecordId | undefined) =>
  productId ? movesOfProduct(productId, stockMoves) : NO_ROWS,
)

/** What a production run of this day may have made, and was sold before any run told of it. */
export const useSoldBeforeRuns = viewHook(
  ({ catalog, invoices, stockMoves }, productId: RecordId, date: IsoDay) => {
    const product = byId(catalog).get(productId)
    return product ? soldBeforeRuns(product, date, { invoices, stockMoves }) : NONE_SOLD
  },
)

/** What all that is on the shelves has cost. Absent while the catalogue loads. */
export const useStockValue = viewHook((books) => {
  const products = productsToValue(books)
  return products && stockValue(products)
})

/** Of the money that was spent on goods, what those that are typed in now may have cost. None while the books load. */
export const usePurchasesToName = viewHook(
  ({ isComplete, catalog, expenses, entries, stockMoves, settings, today }) =>
    isComplete
      ? purchasesToName({ catalog, expenses, entries, stockMoves }, settings.opening, today)
      : NO_ROWS,
)

/** The goods that an expense or a bill may have paid for, though they were typed in before it. */
export const useTypedGoods = viewHook(
  ({ isComplete, catalog, expenses, entries, stockMoves, settings, today }, id: RecordId, date: IsoDay) => {
    if (!isComplete) return NO_ROWS
    return typedGoods({ id, date }, { catalog, expenses, entries, stockMoves }, settings, today)
  },
)

type Bill = Pick<Purchase, 'id' | 'date' | 'createdAt'>

type Billed = Pick<PurchaseItem, 'productId' | 'qty' | 'foundAt'> & {
  /** The numbers that are typed on the line. */
  readonly serials?: readonly Pick<SerialUnit, 'serial'>[]
}

/** When the goods on each of these lines of a bill may have been found on their shelf, before the bill was typed. */
export const useFoundGoods = viewHook(
  // One by one, so that a caller may write them in place.
  (books, bill: Bill, ...lines: readonly Billed[]) =>
    lines.map((line) => {
      const { isComplete, catalog, stockMoves, settings, today } = books
      const product = isComplete && line.qty > 0 ? byId(catalog).get(line.productId ?? '') : undefined
      if (!product) return undefined
      const goods = {
        ...line,
        product,
        thereBy: areBoughtBack(books, bill, line) ? null : thereBy(books, bill, line),
      }
      return foundBefore(bill, goods, stockMoves, today, settings.booksClosedThrough)
    }),
)

/** Whether all devices on a line were sold before the bill's day. Where others are left, their own bill may have come that late. */
function areBoughtBack(
  books: ViewBooks,
  { date }: Bill,
  { productId = '', foundAt, serials = NO_ROWS }: Billed,
): boolean {
  const known = serials.flatMap(({ serial }) => unbilledUnit(serial, productId, books) ?? NO_ROWS)
  const isSoldBefore = ({ id, purchaseId }: SerialUnit) =>
    !purchaseId && (unitStates(books)?.get(id)?.sale?.date ?? date) < date
  return !foundAt && known.length > 0 && known.every(isSoldBefore)
}

/** By when the devices of a line had stood on the shelf, if their numbers tell: `null` where others did. */
function thereBy(
  books: ViewBooks,
  { date, createdAt }: Bill,
  { productId = '', foundAt, serials = NO_ROWS }: Billed,
): IsoTime | null | undefined {
  const product = byId(productsNow(books)).get(productId)
  const states = product?.serialized && unitStates(books)
  if (!states) return undefined
  if (foundAt) return foundAt
  const unbilled = ({ serial }: Pick<SerialUnit, 'serial'>) => unbilledUnit(serial, productId, books)
  const known = serials.flatMap((entry) => unbilled(entry) ?? NO_ROWS)
  // One that was sold long ago may have been bought back, and one whose bill was deleted had come with that.
  const wasThere = ({ id, purchaseId, receivedOn }: SerialUnit) =>
    !purchaseId && (states.get(id)?.status === 'stock' || date <= addDays(receivedOn, ASKED_FOR_DAYS))
  const numberedAt = known.filter(wasThere).map((unit) => unit.createdAt ?? '')
  if (numberedAt.length > 0) return numberedAt.sort().at(-1)
  // Each piece that is there has a number of its own. A bill without any may be that of a device which awaits it.
  const onShelf = unitsInStock(productId, states)
  const isTyped = serials.some(({ serial }) => serial.trim())
  const mayBeOne = isTyped ? known.length > 0 : onShelf.some(unbilled)
  const room = product.stock - onShelf.length
  // What a stored bill has brought is on the shelf by now, though not under new numbers.
  return (isTyped || !createdAt) && room < (mayBeOne ? 0 : 1) ? null : undefined
}

/**
 * The devices of a line that are known to have stood on the shelf before the bill, where others are not: `numbers` tell it of some, and
 * the stored line of `qtyFound`. There is `room` for so many of the others.
 */
export const useDevicesThere = viewHook(
  (books, bill: Bill, line: Billed & { readonly qtyFound: Quantity }) => {
    const { productId = '', qty, serials = NO_ROWS, qtyFound } = line
    const stored = byId(books.purchases).get(bill.id)
    // One that got its number after the bill may have come with it, unless all that it has brought have theirs.
    const isNumbered = stored && purchaseRoom(stored, productId, books.serialUnits) === 0
    const typed = serials.filter(({ serial }) => serial.trim())
    const numbered = typed.filter((entry) => {
      const numberedAt = thereBy(books, bill, { productId, qty: 1, serials: [entry] })
      return numberedAt && (isNumbered || !bill.createdAt || numberedAt < bill.createdAt)
    })
    const known = qtyFound + numbered.length
    const product = byId(productsNow(books)).get(productId)
    const states = product?.serialized && unitStates(books)
    if (!states || known === 0 || known >= qty) return undefined
    const unbilled = (number: string) => unbilledUnit(number, productId, books)
    const named = new Set(typed.map(({ serial }) => unbilled(serial)))
    const isAllNamed = qtyFound + typed.length >= qty
    // A piece without a number on the bill may be any device that awaits its own.
    const others = unitsInStock(productId, states).filter(
      (unit) => isAllNamed || named.has(unit) || !unbilled(unit.serial),
    )
    const room = Math.max(0, product.stock - others.length)
    return { known, numbers: numbered.map(({ serial }) => serial), room }
  },
)

/** The quantity of a product that may have been typed wrong. */
export const useLastTyped = viewHook(
  ({ isComplete, catalog, expenses, entries, stockMoves, settings, today }, productId: RecordId) => {
    const product = isComplete ? byId(catalog).get(productId) : undefined
    return product && lastTyped(product, { expenses, entries, stockMoves }, today, settings)
  },
)

/** The cost that was typed last for a product, if the new one may put it right. */
export const useCostInDoubt = viewHook(
  (
    { isComplete, catalog, expenses, entries, stockMoves, settings, today },
    productId: RecordId,
    newCost: MoneyAmount,
  ) => {
    const product = isComplete ? byId(catalog).get(productId) : undefined
    return product && costInDoubt(product, newCost, { expenses, entries, stockMoves }, today, settings)
  },
)

/** What a product's first goods had cost until the size of their packs was put right, or that cost since. */
export const useFirstCostsBefore = viewHook(({ catalog, stockMoves, today }, productId: RecordId) => {
  const product = byId(catalog).get(productId)
  return product && firstCostsBefore(product, stockMoves, today)
})

/** Empty while the catalogue loads. */
export const useDeleteImpact = viewHook((books, productIds: readonly RecordId[]) => {
  const catalog = productsNow(books)
  if (productIds.length === 0 || !catalog) return []
  const { invoices, purchases, menu, modifierGroups, styles, promotions, priceLists } = books
  return deleteImpact(productIds, {
    catalog,
    invoices,
    purchases,
    menu,
    modifierGroups,
    styles,
    promotions,
    priceLists,
  })
})

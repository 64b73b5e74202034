/** The open sale of this device, and those that were set aside. */
import type { Product } from '@/core/catalogue/product'
import { type Rows, rememberLast } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { EMPTY_CART, type TillCart } from '@/core/till/cart'
import { linesSince, newLineKey, recountLines } from '@/core/till/cartLines'
import { HELD_LIMIT, type HeldSale, isEmptyCart, readCart, readHeldSales } from '@/core/till/storedCart'
import { isoTime } from '@/core/values/days'
import { type Source, useCell } from '@/store/base/cell'
import { getData, subscribeData } from '@/store/state/snapshot'
import { keepOnTill } from './kept'

const openCart = keepOnTill('cart', readCart)
const heldSales = keepOnTill('held', readHeldSales)

/** Its goods may be counted in another unit since they were put on the bill. */
const inUnitsNow = rememberLast(
  (cart: TillCart, moves: Rows<StockMove>, catalog: Rows<Product>): TillCart => {
    const lines = recountLines(cart.lines, moves, catalog)
    return lines === cart.lines ? cart : { ...cart, lines }
  },
)

export function getPosCart(shop?: string): TillCart {
  const { stockMoves, catalog } = getData()
  return inUnitsNow(openCart.read(shop), stockMoves, catalog)
}

const shownCart: Source<TillCart> = {
  get: () => getPosCart(),
  subscribe(listener) {
    const ends = [openCart.subscribe(listener), subscribeData(listener)]
    return () => {
      for (const end of ends) end()
    }
  },
}

export const getHeld = heldSales.read

/**
 * The first line brings the id of the sale, so that completing the cart twice sells it once. With the last line goes what
 * an empty bill does not show, or the next customer would get it.
 */
export function setPosCart({ id, ...given }: TillCart, shop?: string): void {
  const isEmptied = given.lines.length === 0 && getPosCart(shop).lines.length > 0
  const { customerId, customerName } = given
  const cart = isEmptied
    ? { ...given, wholesale: undefined, customerName: customerId && customerName }
    : given
  const saleId = cart.lines.length > 0 ? (id ?? newId()) : undefined
  openCart.write(isEmptyCart(cart) ? undefined : { id: saleId, ...cart, changedAt: isoTime() }, shop)
}

/** Changes the cart as it is stored now, whatever the screen has drawn. */
export function changePosCart(change: TillCart | ((cart: TillCart) => TillCart)): void {
  setPosCart(typeof change === 'function' ? change(getPosCart()) : change)
}

export function usePosCart(): [TillCart, typeof changePosCart] {
  return [useCell(shownCart), changePosCart]
}

export function useHeld(): readonly HeldSale[] {
  return useCell(heldSales)
}

function setAside({ id: saleId, ...cart }: TillCart): HeldSale {
  return { ...cart, id: newLineKey(), saleId, heldAt: isoTime() }
}

/** False where there is nothing to hold, or no room for it. */
export function holdCart(shop?: string): boolean {
  const [cart, held] = [getPosCart(shop), getHeld(shop)]
  if (cart.lines.length === 0 || held.length >= HELD_LIMIT) return false
  heldSales.write([...held, setAside(cart)], shop)
  setPosCart(EMPTY_CART, shop)
  return true
}

/** The open sale, if there is one, is held in its place. False where no held sale has the id. */
export function recallHeld(id: string, shop?: string): boolean {
  const [cart, held] = [getPosCart(shop), getHeld(shop)]
  const recalled = held.find((sale) => sale.id === id)
  if (!recalled) return false
  const others = held.filter((sale) => sale !== recalled)
  heldSales.write(cart.lines.length > 0 ? [...others, setAside(cart)] : others, shop)
  const { id: _held, heldAt: _since, saleId, ...sale } = recalled
  setPosCart({ ...sale, id: saleId }, shop)
  return true
}

export function dropHeld(id: string, shop?: string): void {
  heldSales.write(
    getHeld(shop).filter((sale) => sale.id !== id),
    shop,
  )
}

/** Once it is stored. What a reader added meanwhile begins the next sale, and another cart stays as it is. */
export function emptySoldCart(sold: TillCart): void {
  const { id, lines } = getPosCart()
  const { stockMoves, catalog } = getData()
  const soldLines = recountLines(sold.lines, stockMoves, catalog)
  if (id === sold.id) setPosCart({ ...EMPTY_CART, lines: linesSince(lines, soldLines) })
  else dropSoldCarts((saleId) => saleId === sold.id)
}

/** Clears away carts whose sale was saved before the app could empty them. */
export function dropSoldCarts(isSold: (saleId: RecordId) => boolean): void {
  const { id } = getPosCart()
  if (id && isSold(id)) setPosCart(EMPTY_CART)
  const held = getHeld()
  const unsold = held.filter(({ saleId }) => !(saleId && isSold(saleId)))
  if (unsold.length < held.length) heldSales.write(unsold)
}

/**
 * Every way in which something comes onto the bill. Nothing here waits, and each addition goes to the cart as it is
 * stored at that moment: a reader's codes come faster than the screen is drawn.
 */
import { router } from 'expo-router'

import { asksChoice, menuIndex } from '@/core/catalogue/menu'
import type { ProductPack } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { styleOfTile } from '@/core/catalogue/styles'
import { subLine } from '@/core/memberships/subscriptionState'
import type { RecordId } from '@/core/records/record'
import { bestMatches, productBegins, productMatches } from '@/core/sales/search'
import { ALL_EXPIRED } from '@/core/stock/expiryWords'
import { type SoldUnitRef, soldUnitOf } from '@/core/stock/serials'
import { unitStatesIn } from '@/core/stock/unitStates'
import type { CartLine, TillCart } from '@/core/till/cart'
import {
  type Added,
  addDish,
  addPack,
  addProduct,
  addUnits,
  type CartDish,
  unitsOnBill,
} from '@/core/till/cartLines'
import { goodsDrawn } from '@/core/till/lineBatch'
import { parseScan, resolveScan, type ScanHit } from '@/core/till/resolveScan'
import { newProductHref, SCAN_ADD_PRODUCT, scanMiss } from '@/core/till/scanMiss'
import { looksLikeBarcode } from '@/core/values/typedNumbers'
import type { ScanOutcome } from '@/features/till/lastSale'
import { getData, storedRow } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { changePosCart, getPosCart } from '@/store/till/carts'
import { getPosPrefs } from '@/store/till/prefs'
import { useTillBatches } from '@/store/views/batches'
import { currentDay } from '@/store/views/currentDay'
import { productNow } from '@/store/views/kept/products'
import { useScanContext } from '@/store/views/scanContext'
import { useHasModule } from '@/store/views/settings'
import { useTillPricing } from '@/store/views/tillPricing'
import { scanFeedback } from '@/ui/scanner/scanFeedback'
import { needsShift, useSoldOut, useTillProducts } from './offered'
import { change, leaveLine, openSheet, say, sayLeftOut, standingNotice, type Till } from './till'

type PutOptions = {
  readonly pack?: ProductPack
  /** The product itself was named, so no size or colour is asked for. */
  readonly direct?: boolean
}

const FLASH_MS = 650

const NO_SHIFT = 'لا بيع قبل فتح الوردية.'

const has = useHasModule.read

export const feedback = (outcome: 'ok' | 'miss') => scanFeedback(outcome, getPosPrefs().sound !== false)

/** True when it is on the bill, or when a sheet now asks which one it is to be. */
export function put(till: Till, product: Product, qty = 1, { pack, direct }: PutOptions = {}): boolean {
  if (isHeldUp(till)) return false
  if (useSoldOut.read().has(product.id)) {
    feedback('miss')
    sayLeftOut(till, `«${product.name}» نفد اليوم. اضغط عليه مطوّلًا لإعادته إلى المنيو.`)
    return false
  }
  const { menu, modifierGroups, catalog, styles } = getData()
  leaveLine(till)
  const entry = has('menu') ? menuIndex(menu).get(product.id) : undefined
  if (!pack && entry && asksChoice(entry, modifierGroups, catalog ?? [])) {
    openSheet(till, 'dish', { dish: { base: product, qty } })
    return true
  }
  const style = has('variants') && !direct && !pack ? styleOfTile(product.id, styles) : null
  if (style) {
    openSheet(till, 'variant', { style })
    return true
  }
  if (has('serials') && product.serialized) {
    openSheet(till, 'units', { device: product })
    return true
  }

  const { priceFor } = useTillPricing.read()
  add(till, product.id, ({ lines, customerId, wholesale }) => {
    const price = priceFor(product, customerId, pack, wholesale)
    return pack ? addPack(lines, product, pack, qty, price) : addProduct(lines, product, qty, price)
  })
  return true
}

export function putDish(till: Till, dish: CartDish): void {
  const { dishFor } = useTillPricing.read()
  add(till, dish.baseId ?? dish.productId, (cart) => addDish(cart.lines, dishFor(dish, cart)))
}

export function putUnits(till: Till, product: Product, units: readonly SoldUnitRef[]): void {
  const { priceFor } = useTillPricing.read()
  add(till, product.id, ({ lines, customerId, wholesale }) => {
    const salePrice = priceFor(product, customerId, undefined, wholesale)
    return addUnits(lines, { ...product, salePrice }, units)
  })
}

/** With the first goods of a sale, the last one leaves the screen. */
export function add(till: Till, productId: RecordId | undefined, addTo: (cart: TillCart) => Added): void {
  leaveLine(till)
  let key = ''
  let line: CartLine | undefined
  let unpriced: CartLine | undefined
  changePosCart((cart) => {
    const added = addTo(cart)
    key = added.key
    line = added.lines.find((other) => other.key === added.key)
    unpriced = added.lines.slice(cart.lines.length).find(({ unitPrice }) => unitPrice === 0)
    return { ...(cart.channel ? undefined : till.get().way), ...cart, lines: added.lines }
  })
  const flash = { key, productId }
  const notice = standingNotice(till)
  change(till, { flash, last: undefined, printing: undefined, notice })
  setTimeout(() => till.get().flash === flash && change(till, { flash: undefined }), FLASH_MS)
  feedback('ok')
  if (unpriced) sayUnpriced(till, unpriced)
  else if (line && drawsExpired(line)) say(till, `«${line.name}»: ${ALL_EXPIRED}.`)
}

/** All there is has expired. Whoever chose one by hand has seen its day. */
function drawsExpired({ productId, batchId }: CartLine): boolean {
  const live = useTillBatches.read().get(productId ?? '')
  return live !== undefined && !goodsDrawn(productNow(productId ?? ''), live, batchId, currentDay.get())
}

/** Its goods would leave for nothing, and the total would not show it. */
function sayUnpriced(till: Till, { key, name }: CartLine): void {
  const onPress = () => {
    leaveLine(till)
    change(till, { selectedKey: key, asksPrice: true, showsBill: true })
  }
  const action = getCapabilities().changePrices ? { label: 'اكتب سعره', onPress } : undefined
  say(till, `أُضيف «${name}» بسعر 0.`, action)
}

function isHeldUp(till: Till): boolean {
  if (!needsShift()) return false
  feedback('miss')
  openSheet(till, 'shift')
  return true
}

/** `typed` tells the search field from the camera. A reader types, too. */
export function scan(till: Till, text: string, typed: boolean): ScanOutcome {
  const { code, qty = 1, hit } = resolveScan(text, useScanContext.read({ members: true }))
  if (!code) return undefined
  const { query } = parseScan(text)
  const outcome = hit && take(till, hit, qty)
  if (outcome) return outcome.says

  // A reader's code that nothing has must not bring the goods whose code begins like it.
  const matches = looksLikeBarcode(code) ? productMatches : productBegins
  const [named] = typed ? bestMatches(useTillProducts.read(), query, matches, 1) : []
  if (named) return put(till, named, qty) ? named.name : undefined
  return missed(till, code, typed ? query : undefined)
}

type Taken = { readonly says: ScanOutcome }

/** Nothing where the hit means nothing at the till, and the search goes on. */
function take(till: Till, hit: ScanHit, qty: number): Taken | undefined {
  if (hit.kind === 'member') return takeMember(till, hit)
  if (hit.kind === 'unit') return takeDevice(till, hit)
  const { product } = hit
  const options = hit.kind === 'pack' ? { pack: hit.pack } : { direct: hit.kind !== 'menu' }
  return { says: put(till, product, qty, options) ? product.name : undefined }
}

function takeDevice(till: Till, { unit, product }: Extract<ScanHit, { kind: 'unit' }>): Taken | undefined {
  const books = getData()
  if (!has('serials') || !books.invoices) return undefined
  if (!product) return refused(till, 'صنف هذا الجهاز لم يعد في الأصناف.')
  if (isHeldUp(till)) return { says: { miss: NO_SHIFT } }
  if (unitsOnBill(getPosCart().lines).has(unit.id))
    return refused(till, 'هذا الجهاز في الفاتورة من قبل.', say)
  const state = unitStatesIn(books).get(unit.id)
  if (state?.sale) return refused(till, `هذا الجهاز مباع في فاتورة رقم ${state.sale.number}`)
  if (state && state.status !== 'stock') return refused(till, 'هذا الجهاز ليس في المخزون.')
  putUnits(till, product, [soldUnitOf(unit)])
  return { says: product.name }
}

function refused(till: Till, reason: string, tell = sayLeftOut): Taken {
  feedback('miss')
  tell(till, reason)
  return { says: { miss: reason } }
}

function takeMember(till: Till, hit: Extract<ScanHit, { kind: 'member' }>): Taken | undefined {
  const customer = storedRow('customers', hit.customerId)
  if (!customer) return undefined
  nameCustomer(customer.name, customer.id)
  feedback('ok')
  const plan = hit.view ? `${hit.view.sub.planName}، ${subLine(hit.view)}` : 'لا يوجد اشتراك لهذا المشترك.'
  say(till, `المشترك: ${customer.name}. ${plan}`)
  return { says: customer.name }
}

/** Without an id it is a new name, which becomes a customer with the sale. */
export function nameCustomer(name?: string, id?: RecordId): void {
  const { withCustomer } = useTillPricing.read()
  changePosCart((cart) => withCustomer(cart, id, name))
}

function missed(till: Till, code: string, typed?: string): ScanOutcome {
  feedback('miss')
  const { title, hint, offerAdd } = scanMiss(code, { typed, canAdd: getCapabilities().manageCatalogue })
  const onPress = () => router.push(newProductHref(code))
  // Who typed a name, or holds the camera, is looking at the screen.
  const tell = typed && looksLikeBarcode(code) ? sayLeftOut : say
  tell(till, `${title}. ${hint}`, offerAdd ? { label: SCAN_ADD_PRODUCT, onPress } : undefined)
  return offerAdd ? { miss: title, canAdd: true } : { miss: title }
}

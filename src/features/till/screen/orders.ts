/**
 * How an order leaves the kitchen. Deliveries are paid at the customer's door, and what a delivery app brings has been
 * paid to the app.
 */
import { placeDeliveryOrder } from '@/books/food/deliveries'
import { storedOrder } from '@/books/food/storedOrder'
import { sellAtTill } from '@/books/till/sellAtTill'
import { CHANNEL_LABEL, counterChannels, type OrderChannel } from '@/core/food/kitchen'
import { appRailsOf } from '@/core/money/rails'
import { withoutAbsent } from '@/core/records/record'
import type { TillCart } from '@/core/till/cart'
import { hasModule } from '@/core/trade/modules'
import { wordsFor } from '@/core/trade/words'
import type { DeliveryDetails } from '@/features/till/delivery/deliveryForm'
import { getData } from '@/store/state/snapshot'
import { changePosCart, emptySoldCart, getHeld, getPosCart } from '@/store/till/carts'
import { useHasModule } from '@/store/views/settings'
import { viewHook } from '@/store/views/view'
import { refusalText } from '@/ui/notices/refusals'
import { saleFeedback } from '@/ui/scanner/scanFeedback'
import { needsShift } from './offered'
import { approvalOf, isApproved, NO_TOTAL, openPay, saleProblem } from './paying'
import { ANOTHER_SALE, type Approvals, change, finishLine, openSheet, say, type Till } from './till'
import { cartTotalsNow, deliveredCart } from './totals'

export type OrderWay = { readonly channel: OrderChannel; readonly app?: string }

type WayOption = OrderWay & { readonly label: string }

/** Empty where there is nothing to choose. */
export const useOrderWays = viewHook(({ settings }): readonly WayOption[] => {
  const atCounter = hasModule(settings, 'kitchen')
    ? counterChannels(wordsFor(settings)).map(({ id, label }) => ({ channel: id, label }))
    : [{ channel: 'takeaway', label: 'عند الصندوق' } as const]
  const delivery = hasModule(settings, 'delivery')
    ? [{ channel: 'delivery', label: CHANNEL_LABEL.delivery } as const]
    : []
  // Their payment methods are hidden, as nobody pays with one at the till.
  const apps = hasModule(settings, 'deliveryApps') ? appRailsOf(settings) : []
  const ways = [
    ...atCounter,
    ...delivery,
    ...apps.map(({ id, app = id }) => ({ channel: 'app', app: id, label: app }) as const),
  ]
  return ways.length > 1 ? ways : []
})

/** Holds for the open sale, and at the counter for those that follow. */
export function chooseWay(till: Till, { channel, app }: OrderWay): void {
  change(till, { way: app || channel === 'delivery' ? undefined : { channel } })
  changePosCart(({ appRef, ...cart }) => withoutAbsent({ ...cart, channel, app, appRef: app && appRef }))
}

function appLabel({ app }: TillCart): string | undefined {
  return app && getData().settings?.paymentMethods.find(({ id }) => id === app)?.label
}

/** Nothing where the button says what it always says. */
export function payLabelOf(cart: TillCart): string | undefined {
  if (isDelivery(cart)) return 'أرسل للتوصيل'
  return cart.app ? `سجّل طلب ${appLabel(cart) ?? cart.app}` : undefined
}

/** Nobody pays at the till for a delivery, nor for what an app has sold. */
export async function pay(till: Till, approvals: Approvals): Promise<void> {
  if (!(await finishLine(till))) return
  const cart = getPosCart()
  if (cart.app) return recordAppOrder(till, approvals)
  if (!isDelivery(cart)) return openPay(till, approvals)
  if (cart.lines.length > 0) openSheet(till, 'delivery', { selectedKey: undefined })
}

/** A bill may have been held since the business stopped delivering. */
function isDelivery({ channel }: TillCart): boolean {
  return channel === 'delivery' && useHasModule.read('delivery')
}

/** Fails with the sentence that the sheet shows. */
export async function sendDelivery(till: Till, details: DeliveryDetails): Promise<void> {
  const cart = getPosCart()
  try {
    const { number } = await placeDeliveryOrder({ ...details, cart: deliveredCart(details.customerId) })
    emptySoldCart(cart)
    const closed = { sheet: undefined, showsBill: false, last: undefined, printing: undefined }
    change(till, { ...ANOTHER_SALE, ...closed })
    saleFeedback()
    say(till, `أُرسل طلب التوصيل رقم ${number} للمطبخ`)
  } catch (error) {
    throw new Error(refusalText(error, 'تعذّر إرسال الطلب. حاول مجددًا.'))
  }
}

/**
 * The app may have ended after a delivery was stored and before its bill was emptied. What was put on that bill from then
 * on would reach nobody, as its order is there already.
 */
export async function dropPlacedDeliveries(): Promise<void> {
  const held = getHeld().map(({ saleId, heldAt: _since, ...cart }) => ({ ...cart, id: saleId }))
  for (const cart of [getPosCart(), ...held]) {
    if (cart.id && cart.channel === 'delivery' && (await storedOrder(cart.id))) emptySoldCart(cart)
  }
}

const APP_GONE = 'حُذف هذا التطبيق من الإعدادات. اختر طريقة أخرى للطلب.'

const underWay = new WeakSet<Till>()

async function recordAppOrder(till: Till, approvals: Approvals): Promise<void> {
  const { total } = cartTotalsNow()
  const cart = getPosCart()
  const { app, lines, customerName } = cart
  if (!app || lines.length === 0 || underWay.has(till)) return
  if (total <= 0) return say(till, NO_TOTAL)
  // Its money would wait on an account that no page shows. The bill may have been held since.
  if (getData().settings && !appLabel(cart)) {
    // Where it was the only app, the bill asks for no other way any more.
    changePosCart(({ app: _gone, appRef: _ref, channel: _channel, ...sale }) => sale)
    return say(till, APP_GONE)
  }
  if (needsShift()) return openSheet(till, 'shift')
  underWay.add(till)
  try {
    if (!(await isApproved(till, approvals))) return
    const { settings } = getData()
    const name = appLabel(cart) ?? app
    const appRef = cart.appRef?.trim() || undefined
    const { id, orderNumber } = await sellAtTill({
      cart: { ...cart, appRef },
      tenders: [{ method: app, amount: total }],
      taxRate: settings?.defaultTaxRate ?? 0,
      approval: approvalOf(till, cart),
      channel: 'app',
      notes: appRef && `${name} ${appRef}`,
      order: settings && hasModule(settings, 'kitchen') ? { channel: 'app', app, appRef } : undefined,
    })
    emptySoldCart(cart)
    const last = { id, total, change: 0, remaining: 0, customerName, printed: false, orderNumber }
    change(till, { ...ANOTHER_SALE, showsBill: false, printing: undefined, last })
    saleFeedback()
    say(till, `سُجّل طلب ${name}${appRef ? ` رقم ${appRef}` : ''}.`)
  } catch (error) {
    say(till, saleProblem(error, 'تعذّر حفظ الطلب. حاول مجددًا.'))
  } finally {
    underWay.delete(till)
  }
}

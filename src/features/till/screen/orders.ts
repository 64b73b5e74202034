/** How an order leaves the kitchen, and the orders that delivery apps bring, which the app has been paid for. */
import { sellAtTill } from '@/books/till/sellAtTill'
import { counterChannels, type OrderChannel } from '@/core/food/kitchen'
import { visibleMethods } from '@/core/money/paymentMethods'
import { isAppMethod } from '@/core/money/rails'
import { withoutAbsent } from '@/core/records/record'
import type { TillCart } from '@/core/till/cart'
import { hasModule } from '@/core/trade/modules'
import { wordsFor } from '@/core/trade/words'
import { getData } from '@/store/state/snapshot'
import { changePosCart, emptySoldCart, getPosCart } from '@/store/till/carts'
import { viewHook } from '@/store/views/view'
import { saleFeedback } from '@/ui/scanner/scanFeedback'
import { needsShift } from './offered'
import { approvalOf, isApproved, openPay, saleProblem } from './paying'
import { ANOTHER_SALE, type Approvals, change, openSheet, say, type Till } from './till'
import { cartTotalsNow } from './totals'

export type OrderWay = { readonly channel: OrderChannel; readonly app?: string }

type WayOption = OrderWay & { readonly label: string }

/** Empty where there is nothing to choose. */
export const useOrderWays = viewHook(({ settings }): readonly WayOption[] => {
  const atCounter = hasModule(settings, 'kitchen')
    ? counterChannels(wordsFor(settings)).map(({ id, label }) => ({ channel: id, label }))
    : [{ channel: 'takeaway', label: 'عند الصندوق' } as const]
  const apps = hasModule(settings, 'deliveryApps')
    ? visibleMethods(settings.paymentMethods).filter(({ id }) => isAppMethod(id))
    : []
  const ways = [...atCounter, ...apps.map(({ id, label }) => ({ channel: 'app', app: id, label }) as const)]
  return ways.length > 1 ? ways : []
})

/** Holds for the open sale, and at the counter for those that follow. */
export function chooseWay(till: Till, { channel, app }: OrderWay): void {
  change(till, { way: app ? undefined : { channel } })
  changePosCart(({ appRef, ...cart }) => withoutAbsent({ ...cart, channel, app, appRef: app && appRef }))
}

function appLabel({ app }: TillCart): string | undefined {
  return app && getData().settings?.paymentMethods.find(({ id }) => id === app)?.label
}

/** Nothing where the button says what it always says. */
export function payLabelOf(cart: TillCart): string | undefined {
  return cart.app ? `سجّل طلب ${appLabel(cart) ?? cart.app}` : undefined
}

/** Nobody pays at the till for what an app has sold. */
export function pay(till: Till, approvals: Approvals): Promise<void> {
  return getPosCart().app ? recordAppOrder(till, approvals) : openPay(till, approvals)
}

const underWay = new WeakSet<Till>()

async function recordAppOrder(till: Till, approvals: Approvals): Promise<void> {
  const { total } = cartTotalsNow()
  const cart = getPosCart()
  const { app, lines, customerName } = cart
  if (!app || lines.length === 0 || total <= 0 || underWay.has(till)) return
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

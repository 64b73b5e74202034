/** What the app brings up by itself, each thing once: the wrong business, the kind of trade, the news of a release. */
import { useCallback, useMemo, useState } from 'react'
import { isLedgerDoc } from '@/core/sales/invoice'
import { whatsNewSeenKey } from '@/core/settings/whatsNew'
import { guardTarget, HANDFUL, type ShopUsage } from '@/core/team/opening'
import { createCell, useCell } from '@/store/base/cell'
import { readFlagKey, readKey, writeFlagKey, writeKey } from '@/store/base/deviceKeys'
import { useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { type ShopEntry, useShops } from './shops'
import { viewHook } from './view'

const guardKey = (uid: string) => `sabrel.shop.guard.${uid}`

/** Kept in memory as well, so that an answer holds on a device that cannot store it. */
const answeredGuard = createCell<ReadonlySet<string>>(new Set())

export function settleBusinessGuard(uid: string): void {
  writeFlagKey(guardKey(uid))
  answeredGuard.set(new Set(answeredGuard.get()).add(uid))
}

/** Nothing while it loads, and nothing for a business in real use, whose every sale would else redraw the guard. */
const useSlightUsage = viewHook(({ invoices, catalog, customers }): ShopUsage | undefined => {
  if (!invoices || !catalog) return undefined
  let count = 0
  for (const invoice of invoices) if (isLedgerDoc(invoice) && ++count > HANDFUL) return undefined
  return { invoices: count, products: catalog.length, customers: customers?.length ?? 0 }
})

/** The business that the user works for, when he seems to be in his own, nearly empty one by mistake. */
export function useBusinessGuard(): Pick<ShopEntry, 'uid' | 'name'> | undefined {
  const uid = useSession().user?.uid
  const isDemo = useDemo()
  const answered = useCell(answeredGuard)
  const own = useSlightUsage()
  const { shops, usage, isOwnShop, activeShopUid } = useShops()

  return useMemo(() => {
    if (!uid || isDemo) return undefined
    const target = guardTarget({
      ownOpen: isOwnShop && activeShopUid === uid,
      own,
      others: shops.filter((shop) => !shop.own).map((shop) => ({ uid: shop.uid, usage: usage[shop.uid] })),
      dismissed: answered.has(uid) || readFlagKey(guardKey(uid)),
    })
    return shops.find((shop) => shop.uid === target)
  }, [uid, isDemo, answered, own, shops, usage, isOwnShop, activeShopUid])
}

const useTypeIsOpen = viewHook(
  ({ settings, hasSettings }) => hasSettings && !settings.businessType && !settings.businessTypeDismissedAt,
)

/** Only the owner is asked, and not on settings that a new phone's empty cache may have made up. */
export function useAsksBusinessType(): boolean {
  const { isOwnShop, firstSyncDone } = useShops()
  return useTypeIsOpen() && isOwnShop && firstSyncDone === true
}

const useHasInvoices = viewHook(({ invoices }) => invoices && invoices.length > 0)

/** Until his first invoice, an owner has enough to do with the books themselves. */
export function useAreBooksInUse(): boolean {
  const hasInvoices = useHasInvoices()
  const { isOwnShop } = useShops()
  return hasInvoices !== undefined && (hasInvoices || !isOwnShop)
}

export function useWhatsNew(): { show: boolean; dismiss: () => void } {
  const isDue = useAreBooksInUse()
  const [isDismissed, setDismissed] = useState(false)
  const dismiss = useCallback(() => {
    writeKey(whatsNewSeenKey(), 'yes')
    setDismissed(true)
  }, [])

  // The mark is read this late because the welcome sets it for a newcomer, after the app has started.
  return { show: isDue && !isDismissed && readKey(whatsNewSeenKey()) !== 'yes', dismiss }
}

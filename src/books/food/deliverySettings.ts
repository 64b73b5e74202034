/** What the business sets for its deliveries: its zones, and the apps that bring it orders and keep a share. */
import { getSettings, saveSettings } from '@/books/frame/settings'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { putPaymentMethod, removePaymentMethod } from '@/books/money/paymentMethod'
import { withRate } from '@/core/money/feeRates'
import { appMethodId, isAppMethod } from '@/core/money/rails'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { DeliveryZone } from '@/core/settings/areaSettings'
import { normalizeArabic } from '@/core/values/arabicText'
import { isoDay } from '@/core/values/days'
import { isFiniteNumber, roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { batchMergeAt } from '@/store/writes/batch'
import { requireUid, settingsDoc } from '@/store/writes/paths'

export type ZoneInput = Pick<DeliveryZone, 'name'> & Partial<Pick<DeliveryZone, 'id' | 'fee'>>

export type DeliveryAppInput = {
  /** The payment method of an app that the business has. */
  readonly id?: string
  readonly name: string
  /** What it keeps of each order: 12.5 is an eighth. */
  readonly ratePct: number
  /** After so many days its money is late. */
  readonly lateDays?: number
}

/** Replaces the list. One without a name is left out. */
export function saveZones(zones: readonly ZoneInput[]): Promise<void> {
  const named = zones.flatMap(({ id, name, fee = 0 }) => {
    const zone = { id: id || newId(), name: cleanText(name) ?? '', fee: Math.max(0, roundHalfUp(fee)) }
    return zone.name ? zone : []
  })
  return inTurn(() => saveSettings({ restaurant: { zones: named } }))
}

/** Gives the id of its payment method. An app is known by its name, however it is typed. */
export function saveDeliveryApp({ id, name, ratePct, lateDays }: DeliveryAppInput): Promise<string> {
  return inTurn(async () => {
    requireUid()
    const label = cleanText(name)
    if (!label) throw new LedgerRefusal('اكتب اسم التطبيق.')
    if (!isFiniteNumber(ratePct) || ratePct < 0 || ratePct >= 50) {
      throw new LedgerRefusal('نسبة العمولة بين 0 و50%.')
    }
    const { paymentMethods, railTerms } = await getSettings()
    const isNamedSo = (method: { readonly id: string; readonly label: string }) =>
      isAppMethod(method.id) && normalizeArabic(method.label) === normalizeArabic(label)
    const methodId =
      id && isAppMethod(id)
        ? id
        : (paymentMethods.find(isNamedSo)?.id ??
          // The terms of an app that was removed are still there: another one must not inherit them.
          appMethodId(label, [...paymentMethods.map((method) => method.id), ...Object.keys(railTerms ?? {})]))
    const known = paymentMethods.find((method) => method.id === methodId)
    const terms = withRate(railTerms?.[methodId], roundHalfUp(ratePct * 100) / 10_000, isoDay())
    await together((writes) => {
      putPaymentMethod(writes, { ...known, id: methodId, label, hidden: true })
      const changed = withoutAbsent({ ...terms, lateDays: lateDays ?? terms.lateDays })
      batchMergeAt(writes, settingsDoc(), { railTerms: { [methodId]: changed }, key: 'app' })
    })
    return methodId
  })
}

/** One that has paid for an order stays, as the books name it. Its terms stay in any case. */
export function removeDeliveryApp(methodId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!isAppMethod(methodId)) return
    refuseWhileEffectsLoad()
    if (getData().payments?.some(({ method }) => method === methodId)) {
      throw new LedgerRefusal('على هذا التطبيق طلبات مسجّلة، فلا يُحذف.')
    }
    await together((writes) => removePaymentMethod(writes, methodId))
  })
}

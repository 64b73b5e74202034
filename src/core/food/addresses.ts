/** Where deliveries go: the zones of the business with their fees, and the addresses that a customer has given. */
import type { DeliveryAddress } from '@/core/parties/parties'
import type { Rows } from '@/core/records/lists'
import { cleanText, withoutAbsent } from '@/core/records/record'
import type { DeliveryZone } from '@/core/settings/areaSettings'
import type { BusinessSettings } from '@/core/settings/settings'
import { normalizeArabic } from '@/core/values/arabicText'
import type { CounterOrder } from './order'

export const MAX_ADDRESSES = 5

type ZoneSettings = Pick<BusinessSettings, 'restaurant'> | undefined

export function zonesOf(settings: ZoneSettings): DeliveryZone[] {
  return settings?.restaurant?.zones?.filter(({ id, name }) => id && name?.trim()) ?? []
}

export function zoneById(settings: ZoneSettings, zoneId: string | undefined): DeliveryZone | undefined {
  return zonesOf(settings).find(({ id }) => id === zoneId)
}

/** The new one comes first, also where it was only written in another way before. */
export function addressesWith(
  saved: Rows<DeliveryAddress>,
  { text, landmark, zoneId, label }: DeliveryAddress,
): readonly DeliveryAddress[] {
  const known = saved ?? []
  const written = cleanText(text)
  if (!written) return known
  const key = normalizeArabic(written)
  const address = withoutAbsent({
    text: written,
    landmark: cleanText(landmark),
    zoneId: zoneId || undefined,
    label: cleanText(label),
  })
  const others = known.filter((other) => cleanText(other.text) && normalizeArabic(other.text) !== key)
  return [address, ...others].slice(0, MAX_ADDRESSES)
}

/** Of an order or of a saved address; empty where there is none. */
export function addressLine(
  place: Partial<Pick<DeliveryAddress, 'text' | 'landmark'> & Pick<CounterOrder, 'address'>> | undefined,
): string {
  return [place?.text ?? place?.address, place?.landmark].flatMap((part) => cleanText(part) ?? []).join('، ')
}

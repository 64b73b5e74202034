/** What documents and screens tell of a party: its address, its registration, its number, its credit. */
import { cleanText, withoutAbsent } from '@/core/records/record'
import { normalizeArabic } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'

export type PartyDetails = {
  readonly tradeName?: string
  readonly address?: string
  readonly taxNumber?: string
  readonly commercialReg?: string
}

/** The customer's details as they stood when a document was saved. */
export type CustomerSnapshot = {
  readonly customerTradeName?: string
  readonly customerAddress?: string
  readonly customerTaxNumber?: string
  readonly customerCommercialReg?: string
}

type Place = { readonly address?: string; readonly city?: string; readonly country?: string }

const HOME_COUNTRY_KEY = normalizeArabic('ليبيا')

/** One line. The country is written only where it is abroad. */
export function partyAddress({ address, city, country = '' }: Place): string | undefined {
  const abroad = normalizeArabic(country) === HOME_COUNTRY_KEY ? undefined : country
  return [address, city, abroad].map(cleanText).filter(Boolean).join('، ') || undefined
}

export function partyDetails(party: PartyDetails & Place): PartyDetails {
  return withoutAbsent({
    tradeName: cleanText(party.tradeName),
    address: partyAddress(party),
    taxNumber: cleanText(party.taxNumber),
    commercialReg: cleanText(party.commercialReg),
  })
}

export function customerSnapshot(customer?: PartyDetails & Place): CustomerSnapshot {
  const { tradeName, address, taxNumber, commercialReg } = partyDetails(customer ?? {})
  return withoutAbsent({
    customerTradeName: tradeName,
    customerAddress: address,
    customerTaxNumber: taxNumber,
    customerCommercialReg: commercialReg,
  })
}

/** The details that a sale was written with; it keeps them when its customer is gone. */
export function storedSnapshot(sale: CustomerSnapshot = {}): CustomerSnapshot {
  const { customerTradeName, customerAddress, customerTaxNumber, customerCommercialReg } = sale
  return withoutAbsent({ customerTradeName, customerAddress, customerTaxNumber, customerCommercialReg })
}

/** The number to message. */
export function whatsappTarget(
  party: { readonly whatsapp?: string; readonly phone?: string } | null | undefined,
  fallback?: string,
): string | null {
  return cleanText(party?.whatsapp) ?? cleanText(party?.phone) ?? cleanText(fallback) ?? null
}

export type CreditWarning = 'cash-only' | 'over'

export function creditWarning(owed: MoneyAmount, limit: MoneyAmount | undefined): CreditWarning | null {
  if (limit === undefined || owed <= 0) return null
  if (limit === 0) return 'cash-only'
  return owed > limit ? 'over' : null
}

/** What tells a party from a namesake in a list. */
export function partyLine(
  party: Pick<PartyDetails, 'tradeName'> & Pick<Place, 'city'> & { readonly contactName?: string },
): string | undefined {
  return (
    [party.tradeName ?? party.contactName, party.city].map(cleanText).filter(Boolean).join(' · ') || undefined
  )
}

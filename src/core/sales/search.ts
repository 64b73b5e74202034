/** Whether what was typed into a search field means this party or this product. An empty query means all. */
import type { ProductPack } from '@/core/stock/packs'
import type { Product } from '@/core/stock/product'
import { arabicIncludes } from '@/core/values/arabicText'
import { phoneKey } from '@/core/values/phoneKey'
import { toLatinDigits } from '@/core/values/typedNumbers'
import type { CustomerRecord, SupplierRecord } from './parties'

type SearchedParty = Pick<
  CustomerRecord & SupplierRecord,
  'name' | 'tradeName' | 'contactName' | 'phone' | 'phone2' | 'whatsapp' | 'taxNumber' | 'commercialReg'
>

type SearchedProduct = Pick<Product, 'name' | 'scientificName' | 'altNames' | 'barcode' | 'code'> & {
  readonly packs?: readonly Pick<ProductPack, 'barcode'>[]
}

const referenceKey = (text: string) => toLatinDigits(text).toLowerCase()

function anyOf(texts: readonly (string | undefined)[], matches: (text: string) => boolean): boolean {
  return texts.some((text) => text && matches(text))
}

export function partyMatches(party: SearchedParty, query: string): boolean {
  const typed = query.trim()
  if (!typed) return true
  if (anyOf([party.name, party.tradeName, party.contactName], (name) => arabicIncludes(name, typed)))
    return true

  const digits = phoneKey(typed)
  const phones = [party.phone, party.phone2, party.whatsapp]
  if (digits && anyOf(phones, (phone) => phoneKey(phone).includes(digits))) return true
  return anyOf([party.taxNumber, party.commercialReg], (text) =>
    referenceKey(text).includes(referenceKey(typed)),
  )
}

/** A barcode matches only whole, a code by its beginning. */
export function productMatches(product: SearchedProduct, query: string): boolean {
  const typed = query.trim()
  if (!typed) return true
  const { name, scientificName, altNames = [], barcode, packs = [], code = '' } = product
  if (anyOf([name, scientificName, ...altNames], (text) => arabicIncludes(text, typed))) return true

  const scanned = toLatinDigits(typed)
  if (barcode === scanned || packs.some((pack) => pack.barcode === scanned)) return true
  return referenceKey(code).startsWith(referenceKey(typed))
}

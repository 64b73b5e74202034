/** Whether what was typed into a search field means this party or this product. An empty query means all. */

import type { ProductPack } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { wordsOf } from '@/core/catalogue/variantText'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import { NO_ROWS, perRecord, type Rows, rememberLast } from '@/core/records/lists'
import { searchKey } from '@/core/values/arabicText'
import { phoneKey } from '@/core/values/phoneKey'
import { toLatinDigits } from '@/core/values/typedNumbers'

type SearchedParty = Pick<
  CustomerRecord & SupplierRecord,
  'name' | 'tradeName' | 'contactName' | 'phone' | 'phone2' | 'whatsapp' | 'taxNumber' | 'commercialReg'
>

type SearchedProduct = Pick<Product, 'name' | 'scientificName' | 'altNames' | 'barcode' | 'code'> & {
  readonly packs?: readonly Pick<ProductPack, 'barcode'>[]
}

/** Codes are looked for as they are written, but for their digits and capitals. */
export const referenceKey = (text: string) => toLatinDigits(text).toLowerCase()

/** "90915-YZZE1" is typed without its hyphen, which a phone's number pad lacks. */
const partKey = (text: string) => referenceKey(text).replace(/[\s-]/g, '')

/** "195/65 R15" is also typed "19565", "1956515" or "195/65R15". A pipe of "1/2" is not typed "12". */
const TYRE_SIZE = /\d{3}[ /-]\d\d.*/
const sizeKey = (name: string) => name.replace(/[ /-]/g, '').replace(/(\d)r/g, '$1')

function keysOf(texts: readonly (string | undefined)[], keyOf: (text: string) => string): string[] {
  const keys: string[] = []
  for (const text of texts) if (text) keys.push(keyOf(text))
  return keys
}

// A search asks about every record at every keystroke, so neither side is brought to its keys twice.
const queryKeys = rememberLast((query: string) => {
  const typed = query.trim()
  return {
    isEmpty: typed === '',
    name: searchKey(typed),
    words: wordsOf(searchKey(typed), 3),
    phone: phoneKey(typed),
    reference: referenceKey(typed),
    part: partKey(typed),
    size: sizeKey(searchKey(typed)),
    barcode: toLatinDigits(typed),
  }
})

type Named = Pick<SearchedParty, 'name' | 'tradeName' | 'contactName'> &
  Pick<SearchedProduct, 'scientificName' | 'altNames'>

const nameKey = perRecord(({ name }: Named) => searchKey(name))

/** All that a party or a product is called. */
const nameKeys = perRecord((record: Named) => {
  const { tradeName, contactName, scientificName, altNames = NO_ROWS } = record
  return [nameKey(record), ...keysOf([tradeName, contactName, scientificName, ...altNames], searchKey)]
})

export const partyKeys = perRecord((party: SearchedParty) => ({
  names: nameKeys(party),
  phones: keysOf([party.phone, party.phone2, party.whatsapp], phoneKey),
  references: keysOf([party.taxNumber, party.commercialReg], referenceKey),
}))

export const productKeys = perRecord((product: SearchedProduct) => ({
  names: nameKeys(product),
  barcode: toLatinDigits(product.barcode ?? ''),
  code: referenceKey(product.code ?? ''),
  sizes: keysOf(TYRE_SIZE.exec(nameKey(product)) ?? NO_ROWS, sizeKey),
  numbers: keysOf(
    [
      product.barcode,
      ...(product.packs ?? NO_ROWS).map((pack) => pack.barcode),
      ...(product.altNames ?? NO_ROWS),
    ],
    partKey,
  ),
}))

/**
 * What it is called besides its name: as products were that have been merged into it, and their barcodes. Whatever else is typed
 * among its other names only helps to find it: not all oil is the olive oil that a search finds by "oil".
 */
export const otherNameKeys = perRecord(
  ({ altNames, mergedNames }: Pick<Product, 'altNames' | 'mergedNames'>): readonly string[] => {
    if (!mergedNames) return NO_ROWS
    const merged = new Set(mergedNames.map(searchKey))
    return [...new Set(altNames?.map(searchKey))].filter((key) => merged.has(key))
  },
)

export function isAlsoCalled(product: Pick<Product, 'altNames' | 'mergedNames'>, text = ''): boolean {
  const keys = otherNameKeys(product)
  return keys.length > 0 && keys.includes(searchKey(text.trim()))
}

/** The product that a text names in full, which is then no new one. Another name tells none where several have it. */
export function productCalled(products: Rows<Product>, typed: string): Product | undefined {
  const isNamed = ({ name, barcode }: Product) => name.trim() === typed || (barcode && barcode === typed)
  const named = products?.find(isNamed)
  if (named) return named
  const [known, ...others] = products?.filter((product) => isAlsoCalled(product, typed)) ?? NO_ROWS
  return others.length === 0 ? known : undefined
}

/** Unlike the two below, an empty query means none. */
function nameBeginsWith(record: { readonly name: string }, query: string): boolean {
  const { name } = queryKeys(query)
  return name !== '' && nameKey(record).startsWith(name)
}

export function partyMatches(party: SearchedParty, query: string): boolean {
  const typed = queryKeys(query)
  if (typed.isEmpty) return true
  const { names, phones, references } = partyKeys(party)
  return (
    names.some((name) => name.includes(typed.name)) ||
    (typed.phone !== '' && phones.some((phone) => phone.includes(typed.phone))) ||
    references.some((reference) => reference.includes(typed.reference))
  )
}

type TypedParty = { readonly name?: string; readonly phone?: string }

/** Who has the name already, however it was spelled, or the number. He comes first who has both. */
export function alikeParty<Party extends SearchedParty>(
  parties: Rows<Party>,
  typed: TypedParty,
): Party | undefined {
  const [name, phone] = [searchKey(typed.name ?? ''), phoneKey(typed.phone ?? '')]
  const isNamed = (party: Party) => name !== '' && nameKey(party) === name
  const isNumbered = (party: Party) => phone !== '' && partyKeys(party).phones.includes(phone)
  const alike = parties?.filter((party) => isNamed(party) || isNumbered(party)) ?? NO_ROWS
  return alike.find((party) => isNamed(party) && isNumbered(party)) ?? alike[0]
}

/**
 * Whom the search key picks of those that were found, or else who is `known` by what was typed. "محمد الفيتوري" may be no "محمد علي
 * الفيتوري", but his cousin. And of two with one name, nobody knows which.
 */
export function partyMeant<Party extends SearchedParty>(
  found: readonly Party[],
  typed: string,
  known?: Party,
): Party | undefined {
  const [called, namesake] = found.filter(({ name }) => name === typed)
  if (namesake) return undefined
  const [only, ...others] = found.filter((party) => partyMatches(party, typed))
  return called ?? (others.length > 0 ? known : (only ?? known))
}

const isNamed = ({ names, code }: ReturnType<typeof productKeys>, typed: ReturnType<typeof queryKeys>) =>
  names.some((name) => name.includes(typed.name)) || code.startsWith(typed.reference)

/** A barcode matches only whole, a code by its beginning. */
export function productMatches(product: SearchedProduct, query: string): boolean {
  const typed = queryKeys(query)
  if (typed.isEmpty) return true
  const keys = productKeys(product)
  return (
    isNamed(keys, typed) ||
    keys.barcode === typed.barcode ||
    (product.packs ?? NO_ROWS).some((pack) => pack.barcode === typed.barcode)
  )
}

/** For what is typed: who looks for a part by its number begins it, and doesn't type all of "90915-YZZE1". */
export function productBegins(product: SearchedProduct, query: string): boolean {
  const typed = queryKeys(query)
  if (typed.isEmpty) return true
  const keys = productKeys(product)
  return (
    isNamed(keys, typed) ||
    (typed.size.length > 3 && keys.sizes.some((size) => size.startsWith(typed.size))) ||
    (typed.part !== '' && keys.numbers.some((number) => number.startsWith(typed.part)))
  )
}

/**
 * All that was typed stands in one name, if apart or without an article: "لمبة 18" is "لمبة LED 18 واط" on the shelf, and
 * "المقبض" is "مقبض".
 */
function hasWords(record: Named, query: string): boolean {
  const { name: typed, words } = queryKeys(query)
  return words[0] !== typed && nameKeys(record).some((name) => words.every((word) => name.includes(word)))
}

/**
 * Names that begin with the query come before any other match, and those that only have its words come last. It looks no
 * further than the limit needs.
 */
export function bestMatches<Row extends Named>(
  rows: Rows<Row>,
  query: string,
  matches: (row: Row, query: string) => boolean,
  limit: number,
): Row[] {
  const beginning: Row[] = []
  const others: Row[] = []
  const scattered: Row[] = []
  for (const row of rows ?? NO_ROWS) {
    if (beginning.length >= limit) break
    if (nameBeginsWith(row, query)) beginning.push(row)
    else if (others.length >= limit) continue
    else if (matches(row, query)) others.push(row)
    else if (scattered.length < limit && hasWords(row, query)) scattered.push(row)
  }
  return [...beginning, ...others, ...scattered].slice(0, limit)
}

/** All that a search leaves of a list, in its order. Those that only have the words of the query come last. */
export function allMatches<Row>(
  rows: readonly Row[],
  query: string,
  matches: (row: Row, query: string) => boolean,
  recordOf: (row: Row) => Named,
): Row[] {
  const scattered = (row: Row) => hasWords(recordOf(row), query) && !matches(row, query)
  return [...rows.filter((row) => matches(row, query)), ...rows.filter(scattered)]
}

export const productsFound = (products: readonly Product[], query: string): Product[] =>
  allMatches(products, query, productBegins, (product) => product)

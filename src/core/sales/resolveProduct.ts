/** The product that a spoken name means: whole, without its article, or by the words that tell it from others. */

import type { Product } from '@/core/catalogue/product'
import { narrowBySize, wordsOf } from '@/core/catalogue/variantText'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { type Lookup, MOST_CANDIDATES, MOST_NEAR_NAMES, type Spoken } from '@/core/records/lookup'
import { arabicIncludes, normalizeArabic, searchKey } from '@/core/values/arabicText'
import { productMatches } from './search'

/** What goods are counted in. It tells none from another. */
const UNIT_WORDS = new Set(
  'شكارة شكاير شكاره كيس اكياس أكياس علبة علب كرتونة كرتون كراتين قطعة قطع حبة حبات متر مترو كيلو كغ لتر جالون طن صندوق ربطة لفة'
    .split(' ')
    .map(normalizeArabic),
)

const found = (item: Product): Lookup<Product> => ({ status: 'found', item, via: 'name' })

/**
 * Goes from the strictest reading to the loosest: id, whole name, another name, a lone search
 * match, the name rebuilt from its words, then its single words. A step answers `found` only for
 * one product left over, never by picking the first of several.
 */
export function resolveProduct(catalog: Rows<Product>, { id, name }: Spoken): Lookup<Product> {
  const products = catalog ?? NO_ROWS
  // An id decides alone: one that the catalogue lacks is missing, even where a name came with it.
  if (id) {
    const product = byId(products).get(id)
    return product ? { status: 'found', item: product, via: 'id' } : { status: 'missing', nearest: [] }
  }
  const spoken = name?.trim()
  if (!spoken) return { status: 'missing', nearest: [] }

  const [folded, key] = [normalizeArabic(spoken), searchKey(spoken)]
  const matches = products.filter((product) => productMatches(product, spoken))
  const [namesake, ...namesakes] = matches.filter((product) => searchKey(product.name) === key)
  if (namesake && namesakes.length === 0) return found(namesake)
  // Skipped where several products share the whole name: another product's second name must not
  // settle between them, so they end as ambiguous.
  if (!namesake) {
    const [known, ...others] = matches.filter((product) => otherNames(product).includes(key))
    if (known && others.length === 0) return found(known)
  }
  const [match, ...others] = matches
  if (match) return others.length === 0 ? found(match) : ambiguous(matches)

  const bare = wordsOf(folded, 3).join(' ')
  // Asked again only where `wordsOf` changed the name, or the call would repeat itself without
  // end. If that misses too, the words of the full name are tried, not those of the shortened one.
  const again = bare === folded ? undefined : resolveProduct(products, { name: bare })
  return again && again.status !== 'missing' ? again : byWords(products, folded)
}

function byWords(products: readonly Product[], folded: string): Lookup<Product> {
  // `folded` must be normalised, as `UNIT_WORDS` is, for the two to compare. A name of unit words
  // alone, such as «كيس», leaves nothing to look for.
  const words = folded.split(/\s+/).filter((word) => word.length >= 3 && !UNIT_WORDS.has(word))
  if (words.length === 0) return { status: 'missing', nearest: [] }

  const texts = ({ name, scientificName = '', altNames = NO_ROWS }: Product) => [
    name,
    scientificName,
    ...altNames,
  ]
  // The words may be spread over a product's names: one in its name, another in its scientific
  // name.
  const isFull = (product: Product) =>
    words.every((word) => texts(product).some((text) => arabicIncludes(text, word)))
  const matches = products.filter(isFull)
  const [only] = matches
  if (only && matches.length === 1) return found(only)
  if (only) {
    const sized = narrowBySize(matches, folded)
    return sized ? found(sized) : ambiguous(matches)
  }
  // One word is enough here, but only in the name itself. These are suggestions, and the status
  // stays missing.
  const isNear = (product: Product) => words.some((word) => arabicIncludes(product.name, word))
  return { status: 'missing', nearest: products.filter(isNear).slice(0, MOST_NEAR_NAMES) }
}

const ambiguous = (products: readonly Product[]): Lookup<Product> => ({
  status: 'ambiguous',
  candidates: products.slice(0, MOST_CANDIDATES),
})

function otherNames({ scientificName, altNames = NO_ROWS }: Product): string[] {
  return [scientificName, ...altNames].flatMap((name) => (name ? [searchKey(name)] : []))
}

/** Which product of the catalogue a row of a sheet means. */
import type { Product } from '@/core/catalogue/product'
import { cleanReference } from '@/core/records/fieldCleaners'
import type { Rows } from '@/core/records/lists'
import { otherNameKeys } from '@/core/sales/search'
import { normalizeArabic, searchKey } from '@/core/values/arabicText'
import { mapInPieces } from '@/core/values/pieces'
import { withoutGaps } from '@/core/values/typedNumbers'
import { isCutNumber } from './numberCell'

/** What lists write where goods have no barcode. Taken for one, it would be that of all of them. */
const NO_BARCODE: ReadonlySet<string> = new Set(
  [
    'لا يوجد',
    'لايوجد',
    'غير موجود',
    'لا',
    'بدون',
    'بلا',
    'بدون باركود',
    'none',
    'no',
    'null',
    'n/a',
    'na',
  ].map(normalizeArabic),
)

export function barcodeIn(cell: string | undefined): string | undefined {
  const code = cleanReference(cell && withoutGaps(cell))
  if (code && isCutNumber(code)) return undefined
  if (!code || /[1-9]/.test(code)) return code
  return /\p{L}/u.test(code) && !NO_BARCODE.has(normalizeArabic(code)) ? code : undefined
}

type Coded = {
  readonly product: Product
  readonly nameKey: string
  /** Sizes and colours may have one barcode, which then tells none of them. */
  readonly isShared: boolean
}

/**
 * Its barcode and name tell first, then its barcode, then its name, and then what else it is called. Of two with one key, the
 * later one has it.
 * `isListed` says that a name has a row of its own, so that no other row takes its product over.
 */
export function* goodsIndex(products: Rows<Product>, isListed: (nameKey: string) => boolean = () => false) {
  const byBarcode = new Map<string, Coded>()
  /** Those whom the last of their barcode hides. */
  const byBoth = new Map<string, Product>()
  const withoutBarcode = new Map<string, Product>()
  const byName = new Map<string, Product>()
  /** Nothing under a name that several have. */
  const byOtherName = new Map<string, Product | undefined>()
  yield* mapInPieces(products ?? [], (product) => {
    const [code, nameKey] = [barcodeIn(product.barcode), searchKey(product.name)]
    byName.set(nameKey, product)
    for (const key of otherNameKeys(product)) {
      byOtherName.set(key, byOtherName.has(key) ? undefined : product)
    }
    if (!code) {
      withoutBarcode.set(nameKey, product)
      return
    }
    const hidden = byBarcode.get(code)
    if (hidden) byBoth.set(`${code} ${hidden.nameKey}`, hidden.product)
    byBarcode.set(code, { product, nameKey, isShared: hidden !== undefined })
  })

  function find(nameKey: string, barcode: string | undefined): Product | undefined {
    const own = findOwn(nameKey, barcode)
    if (own) return own
    const merged = byOtherName.get(nameKey) ?? byOtherName.get(searchKey(barcode ?? ''))
    return merged && !isListed(searchKey(merged.name)) ? merged : undefined
  }

  function findOwn(nameKey: string, barcode: string | undefined): Product | undefined {
    if (!barcode) return withoutBarcode.get(nameKey) ?? byName.get(nameKey)
    const coded = byBarcode.get(barcode)
    if (!coded) return byName.get(nameKey)
    if (coded.nameKey === nameKey) return coded.product
    const own = coded.isShared ? byBoth.get(`${barcode} ${nameKey}`) : undefined
    if (own) return own
    const isMeant = !nameKey || !(coded.isShared || isListed(coded.nameKey))
    return isMeant ? coded.product : byName.get(nameKey)
  }
  return { find, holderOf: (barcode = '') => byBarcode.get(barcode)?.product }
}

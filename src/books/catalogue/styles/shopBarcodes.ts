/** Barcodes that a business makes itself, for goods that came without one. */

import { plannedProduct } from '@/books/catalogue/saveProduct'
import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { barcodesOf } from '@/core/catalogue/packs'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

/** Gives one to each size and colour that has none, and says how many that were. `random` is as `Math.random`. */
export function fillStyleBarcodes(styleId: RecordId, random = Math.random): Promise<number> {
  return inTurn(async () => {
    requireUid()
    refuseUntilMovesArrive('styles')
    const style = storedRow('styles', styleId)
    if (!style) throw new LedgerRefusal('هذا الصنف غير موجود.')

    const { catalog = NO_ROWS } = getData()
    const taken = new Set(catalog.flatMap(barcodesOf))
    const products = style.variants.flatMap(({ productId }) => byId(catalog).get(productId) ?? NO_ROWS)
    const planned = await Promise.all(
      products
        .filter(({ barcode }) => !barcode)
        .map(({ id, name }) => {
          const barcode = newShopBarcode(taken, random)
          taken.add(barcode)
          return plannedProduct({ id, name, barcode })
        }),
    )
    if (planned.length > 0) {
      await together((writes) => {
        for (const { write } of planned) write(writes)
      })
    }
    return planned.length
  })
}

const ATTEMPTS = 50

/** Ten digits, the first of them not a 0. */
export function newShopBarcode(taken: ReadonlySet<string | undefined>, random = Math.random): string {
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    const first = 1 + Math.floor(random() * 9)
    const others = Array.from({ length: 9 }, () => Math.floor(random() * 10))
    const code = [first, ...others].join('')
    if (!taken.has(code)) return code
  }
  throw new LedgerRefusal('تعذّر توليد باركود جديد. حاول مجددًا.')
}

/** What a product's row offers, in whichever list it stands. */
import { router } from 'expo-router'
import { useMemo } from 'react'

import type { Product } from '@/core/catalogue/product'
import { costNow } from '@/core/catalogue/recipeCost'
import { labelPerUnit, withUnit } from '@/core/catalogue/unitWords'
import { byId, perRecord } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { formatMoneyWithSymbol, unitDecimals } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useCategories, useProducts } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import { deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { shelfState } from './shelfState'
import { useMayManageCatalogue } from './useMayManageCatalogue'

/** An action without its handler is not offered. */
type ProductHandlers = {
  /**
   * Called with the whole product, whereas onDelete takes a list of ids so that one handler can
   * serve one row or several.
   */
  readonly onWriteOff?: (product: Product) => void
  readonly onDelete?: (ids: readonly RecordId[]) => void
}

type PreviewSettings = {
  readonly category: string | undefined
  readonly seeCost: boolean
  readonly decimals: number
  readonly symbol: string
}

/** While the handlers stay the same, an unchanged product gets the same record, and its row is not drawn again. */
export function useProductActions({
  onWriteOff,
  onDelete,
}: ProductHandlers): (product: Product) => RowRecord {
  const { deleteDocuments, seeCost } = useCapabilities()
  const mayChange = useMayManageCatalogue()
  const categories = useCategories('product')
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')

  // All that a record reads from this hook besides the product is named in the dependencies, so a
  // change in any of it starts a new perRecord function with new records. A caller that passes a
  // handler written inline brings this about on each of its renders, and should keep its handlers
  // stable.
  return useMemo(() => {
    return perRecord((product: Product): RowRecord => {
      const { id, name, trackStock } = product
      // Whatever is not allowed becomes an empty list rather than undefined, so the menu and the
      // swipe sides can be put together by spreading.
      const edit = mayChange
        ? [
            editAction(
              () => router.push({ pathname: '/product/edit/[id]', params: { id } }),
              'تعديل الصنف والسعر',
            ),
          ]
        : []
      // A product whose stock is not tracked has no quantity to write off, so the action is left
      // out even for someone who may change the catalogue.
      const writeOff: RowAction[] =
        mayChange && trackStock && onWriteOff
          ? [
              {
                key: 'write-off',
                label: 'إتلاف كمية',
                short: 'إتلاف',
                icon: 'danger-triangle',
                tone: 'warn',
                onPress: () => onWriteOff(product),
              },
            ]
          : []
      // Deleting asks for two rights, keeping the catalogue and deleting documents: a storekeeper
      // with only the first can edit and write off but not delete.
      const deletion =
        mayChange && deleteDocuments && onDelete ? [deleteAction(() => onDelete([id]), 'حذف الصنف')] : []
      // Undefined when the product's category is not in the list, and the preview then shows its
      // kicker without a category name.
      const category = byId(categories).get(product.categoryId ?? '')?.name
      // Deletion is the last entry of the menu but the first of the trailing actions. The preview
      // is spread in last, so a field it shares with the record would win.
      return {
        title: name,
        href: { pathname: '/product/[id]', params: { id } },
        menu: [...edit, ...writeOff, ...deletion],
        leading: edit,
        trailing: [...deletion, ...writeOff],
        ...preview(productPreview(product, { category, seeCost, decimals, symbol })),
      }
    })
  }, [mayChange, deleteDocuments, seeCost, categories, decimals, symbol, onWriteOff, onDelete])
}

/**
 * Calls no hook, so it also works outside a component. The products are read from the store at the
 * moment of the call.
 */
export function productPreview(
  product: Product,
  { category, seeCost, decimals, symbol }: PreviewSettings,
): PreviewSpec {
  const { name, scientificName, code, salePrice, trackStock, stock } = product
  const inStock = trackStock
    ? { label: 'في المخزون', value: withUnit(stock, product) }
    : { label: 'المخزون', value: 'لا تُتبع كميته' }
  // The fallback applies only when costNow gives no answer; a cost of zero is an answer and stays.
  const cost = costNow(product, useProducts.read()) ?? product.costPrice
  const costFact = {
    label: 'التكلفة',
    value: formatMoneyWithSymbol(cost, unitDecimals(cost, decimals), symbol),
  }
  // The scientific name goes before the code as subtitle, and the cost is the last fact, present
  // only for those who may see costs.
  return {
    icon: 'box',
    kicker: category ? `صنف · ${category}` : 'صنف',
    title: name,
    subtitle: scientificName ?? (code && `رمز ${code}`),
    amount: { word: labelPerUnit('سعر البيع', product), value: salePrice, tone: 'ink' },
    facts: seeCost ? [inStock, costFact] : [inStock],
    status: shelfState(product),
  }
}

/** The catalogue: every product with its price, its stock and what is wrong with it. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { undoDeleteProducts } from '@/books/catalogue/deleteProducts'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isInCharge } from '@/core/team/capabilities'
import { counted, NOUNS } from '@/core/values/counted'
import { DeleteProductsSheet } from '@/features/catalogue/deletion/DeleteProductsSheet'
import { deletedProducts, offerProductsBack } from '@/features/catalogue/deletion/deletedProducts'
import { useMayManageCatalogue } from '@/features/catalogue/useMayManageCatalogue'
import { useProductActions } from '@/features/catalogue/useProductActions'
import { StartHere } from '@/features/onboarding/checklist/StartHere'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { WriteOffUndo, type WrittenOff } from '@/features/stock/expiry/WriteOffUndo'
import { WriteOffSheet } from '@/features/stock/WriteOffSheet'
import { useCell } from '@/store/base/cell'
import { useCapabilities } from '@/store/team/capabilities'
import { useExpiryWindow } from '@/store/views/batches'
import { useSetting } from '@/store/views/settings'
import { QuietLink } from '@/ui/forms/QuietLink'
import { alertRefusal } from '@/ui/notices/refusals'
import { UndoBar } from '@/ui/notices/UndoBar'
import { EmptyState } from '@/ui/page/EmptyState'
import { FadeTop } from '@/ui/page/FadeTop'
import { Screen } from '@/ui/page/Screen'
import { RecordList } from '@/ui/rows/RecordList'
import { SelectionBar } from '@/ui/rows/SelectionBar'
import { useSelection } from '@/ui/rows/useSelection'
import { openMerge } from './DuplicatesNotice'
import { ProductCard } from './ProductCard'
import { ProductsHead } from './ProductsHead'
import { NO_FILTERS } from './productList'
import { type ProductListState, useProductList } from './useProductList'

/**
 * This and priceOf stand outside the component so that the list gets the same functions at each
 * render.
 */
const idOf = ({ id }: Product) => id
const priceOf = ({ salePrice }: Product) => salePrice

const openNew = () => router.push('/product')

/**
 * Shown in one of two places: under the products when there are some, or under the empty state
 * when there are none and no filter is set.
 */
const IMPORT_LINK = (
  <QuietLink
    lead="أصنافك في جدول؟"
    label="استوردها من ملف"
    onPress={() => router.push('/settings/import?kind=products')}
  />
)

/**
 * Holds the state that the list, its head and the sheets share. Rights are worked out here and
 * handed down as absent props, so that a child leaves out what it was not given.
 */
export function Products() {
  const list = useProductList()
  const can = useCapabilities()
  const { deleteDocuments, seeCost, manageSettings } = can
  const mayChange = useMayManageCatalogue()
  const mayImport = mayChange && manageSettings
  // The hook runs for everyone, as hooks must, but its result is passed on only to those who may
  // both change the catalogue and delete. For the others selection is undefined, and with it go
  // the ticks, the button in the head and the bar.
  const ticks = useSelection()
  const selection = mayChange && deleteDocuments ? ticks : undefined
  // Merging asks for all that selecting does and for being in charge besides.
  const mayMerge = selection !== undefined && isInCharge(can)
  // The ids waiting for confirmation; the empty list means that nothing is being deleted. A row's
  // own action and the selection bar both write here, so a single sheet serves one product or
  // many.
  const [toDelete, setToDelete] = useState<readonly RecordId[]>(NO_ROWS)
  // The product whose write-off is open. Clearing it is what hides the sheet.
  const [toWriteOff, setToWriteOff] = useState<Product>()
  // The last write-off, kept for its undo. The bar is keyed by its first move, so a second
  // write-off mounts a new bar instead of going on with the old one.
  const [writtenOff, setWrittenOff] = useState<WrittenOff>()
  const recordOf = useProductActions({ onDelete: setToDelete, onWriteOff: setToWriteOff })
  const decimals = useSetting('decimals')
  const warnDays = useExpiryWindow()
  const wholesale = Boolean(useSetting('wholesalePrices'))
  // Joined into the question given to the list, for example "low c ارز", so that a change of
  // shelf, category or text reaches it as a changed string.
  const { shelf, categoryId, text } = list.filters

  const closeSheet = () => setToDelete(NO_ROWS)

  return (
    <Screen>
      <FadeTop>
        <RecordList
          rows={list.listed}
          keyOf={idOf}
          amountOf={priceOf}
          question={`${shelf} ${categoryId} ${text}`}
          selection={selection}
          tourId="products.list"
          head={<ProductsHead {...{ list, selection, mayMerge }} onAdd={mayChange ? openNew : undefined} />}
          foot={
            <>
              {mayMerge && list.ids.length > 1 && (
                <QuietLink lead="صنف مكتوب مرتين؟" label="ادمج الصنفين" onPress={openMerge} />
              )}
              {mayImport && list.ids.length > 0 && IMPORT_LINK}
              {/* Above the goods it would fill a phone's screen at every visit. */}
              {!list.isFiltering && (
                <View style={styles.firstSteps}>
                  <StartHere tourId="products.checklist" />
                </View>
              )}
            </>
          }
          empty={
            <>
              <NothingListed list={list} onAdd={mayChange ? openNew : undefined} />
              {mayImport && !list.isFiltering && IMPORT_LINK}
            </>
          }
        >
          {(product) => (
            <ProductCard
              {...{ product, decimals, warnDays, seeCost, wholesale, selection }}
              record={recordOf(product)}
            />
          )}
        </RecordList>
      </FadeTop>
      <DeletionUndo />
      {selection && (
        <SelectionBar
          selection={selection}
          shown={list.ids}
          actions={[
            {
              key: 'delete',
              label: 'حذف',
              icon: 'trash-bin-trash',
              danger: true,
              // Copies the ids at the press, so the sheet keeps what was ticked then even if the
              // selection changes under it.
              onPress: () => setToDelete([...selection.ids]),
            },
          ]}
        />
      )}
      <WriteOffSheet
        visible={toWriteOff !== undefined}
        product={toWriteOff}
        onClose={() => setToWriteOff(undefined)}
        onDone={setWrittenOff}
      />
      {writtenOff && (
        <WriteOffUndo key={writtenOff.moveIds[0]} {...writtenOff} onClose={() => setWrittenOff(undefined)} />
      )}
      <DeleteProductsSheet
        ids={toDelete}
        onClose={closeSheet}
        onDeleted={(deletion) => {
          // The undo is offered first, from the deletion just made. The ticks are then cleared, or
          // the ids of deleted products would stay selected, and the sheet is closed by emptying
          // its ids. It calls ticks and not selection, which may be undefined.
          offerProductsBack(deletion)
          ticks.clear()
          closeSheet()
        }}
      />
      {list.listed && <ModuleTour id="products" />}
    </Screen>
  )
}

function NothingListed({ list, onAdd }: { list: ProductListState; onAdd: (() => void) | undefined }) {
  // An empty result under a filter does not mean an empty catalogue, so the way out offered is to
  // clear the filters and not to add a product.
  if (list.isFiltering) {
    return (
      <EmptyState
        icon="cube"
        title="لا توجد نتائج"
        body="جرّب كلمة أخرى أو امسح التصفية."
        action="مسح التصفية"
        onAction={() => list.changeFilters(NO_FILTERS)}
      />
    )
  }
  // For whoever may not add products, onAdd is undefined and the action has nothing to call.
  return (
    <EmptyState
      icon="cube"
      title="لا أصناف بعد"
      body="أضف ما تبيعه بسعره وكميته."
      action="إضافة صنف"
      onAction={onAdd}
    />
  )
}

/**
 * Reads the deletion from a shared cell and not from the page's state, which is why the offer
 * outlives a visit to another page. The bar is given endless seconds because one mounted anew
 * would start counting again; the offer goes when the cell is emptied. The key is the first
 * deleted product, so another deletion gets a bar of its own.
 */
function DeletionUndo() {
  const deletion = useCell(deletedProducts)
  if (!deletion) return null
  const { products } = deletion
  const forget = () => deletedProducts.set(undefined)
  const undo = async () => {
    try {
      await undoDeleteProducts(deletion)
      // Reached only when the undo went through. A refusal is shown to the user and leaves the
      // cell as it was, so the offer can be tried again while it lasts.
      forget()
    } catch (error) {
      alertRefusal(error, 'تعذّر التراجع')
    }
  }
  return (
    <UndoBar
      key={products[0]?.id}
      message={
        products.length === 1
          ? `حُذف «${products[0]?.name}»`
          : `تم حذف ${counted(products.length, NOUNS.product)}`
      }
      onUndo={undo}
      onDismiss={forget}
      seconds={Infinity}
    />
  )
}

const styles = StyleSheet.create({ firstSteps: { marginTop: 12, paddingHorizontal: 16 } })

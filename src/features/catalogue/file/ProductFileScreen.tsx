/** One product's page: what it earns and who buys it, every sale, every purchase, and how its stock moved. */

import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { DeletedProducts } from '@/books/catalogue/deleteProducts'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { RecordThumb } from '@/features/attachments/photos/RecordPhoto'
import { DeleteProductsSheet } from '@/features/catalogue/deletion/DeleteProductsSheet'
import { offerProductsBack } from '@/features/catalogue/deletion/deletedProducts'
import { PRODUCT_GONE } from '@/features/catalogue/editor/ProductEditor'
import { useProductActions } from '@/features/catalogue/useProductActions'
import { WriteOffUndo, type WrittenOff } from '@/features/stock/expiry/WriteOffUndo'
import { WriteOffSheet } from '@/features/stock/WriteOffSheet'
import { useCategories, useProduct } from '@/store/views/lists'
import { useProductFile } from '@/store/views/products'
import { Segmented } from '@/ui/controls/Segmented'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { MoreMenu } from '@/ui/rows/menu'
import { LatestMoves } from './Moves'
import { Overview } from './Overview'
import { Purchases } from './Purchases'
import { Sales } from './Sales'

/**
 * The type of `face` in ProductFile is drawn from these values, which is why they are `as const`.
 * A face added here needs a branch of its own there, or its tab would show nothing under the
 * switch.
 */
const FACES = [
  { value: 'overview', label: 'الملخص' },
  { value: 'sales', label: 'المبيعات' },
  { value: 'purchases', label: 'المشتريات' },
  { value: 'moves', label: 'الحركات' },
] as const

export function ProductFileScreen({ id }: { id: RecordId }) {
  const product = useUntilLeft(id, useProduct(id))
  const [isAsking, setAsking] = useState(false)
  // Null and undefined part ways here: null gets the notice that the product is gone, while
  // undefined gets the bare page, since nothing is known of the product yet.
  if (!product) return <StatePage title="صنف" empty={product === null ? PRODUCT_GONE : undefined} />

  // Runs once the sheet reports the deletion. The question is closed and the deletion handed over
  // before the page is left, because the page of a deleted product can no longer make that offer
  // itself.
  const leave = (deletion: DeletedProducts) => {
    setAsking(false)
    // The list offers to take it back.
    offerProductsBack(deletion)
    // Going back to the list, rather than pushing it anew, keeps the page of the deleted product
    // from staying underneath, where the back button would lead to it.
    router.dismissTo('/products')
  }
  // The deletion sheet stays mounted, and an empty list of ids means that nothing is being asked.
  // It stands beside ProductFile, which can only ask for it through `onDelete`.
  return (
    <Screen>
      <ProductFile product={product} onDelete={() => setAsking(true)} />
      <DeleteProductsSheet
        ids={isAsking ? [id] : NO_ROWS}
        onClose={() => setAsking(false)}
        onDeleted={leave}
      />
    </Screen>
  )
}

function ProductFile({ product, onDelete }: { product: Product; onDelete: () => void }) {
  const { id, name, categoryId } = product
  const file = useProductFile(id)
  // Undefined while the categories are not there, and for a product whose category isn't among
  // them. The header then goes without a subtitle.
  const category = useCategories('product')?.find((each) => each.id === categoryId)
  const [face, setFace] = useState<(typeof FACES)[number]['value']>('overview')
  // One place for the latest write-off, whether it was made in the overview or in the sheet below.
  // A newer one takes the place of the older, so only one can be undone from here at a time.
  const [writtenOff, setWrittenOff] = useState<WrittenOff>()
  const [isWritingOff, setWritingOff] = useState(false)
  // The hook gives a function from a product to its actions, which is called at once for this one.
  // Where it gives no menu, the empty list keeps the `map` below working.
  const { menu = [] } = useProductActions({ onDelete, onWriteOff: () => setWritingOff(true) })(product)

  // The undo is keyed by the first move of its write-off, so a second write-off mounts a fresh one
  // and inherits no state from the first. All four faces wait for the file, even the moves, which
  // don't take it.
  return (
    <>
      <PageHeader
        back
        leading={<RecordThumb imageId={product.imageId} size={44} />}
        title={name}
        titleLines={0}
        subtitle={category?.name}
        action={<MoreMenu items={menu.map((action) => ({ ...action, danger: action.destructive }))} />}
      />
      <View style={styles.faces}>
        <Segmented options={FACES} value={face} onChange={setFace} />
      </View>
      {!file && <LoadingCard style={styles.faces} />}
      {file && face === 'overview' && <Overview product={product} file={file} onWrittenOff={setWrittenOff} />}
      {file && face === 'sales' && <Sales product={product} file={file} />}
      {file && face === 'purchases' && <Purchases product={product} lines={file.purchases} />}
      {file && face === 'moves' && <LatestMoves product={product} />}
      {writtenOff && (
        <WriteOffUndo key={writtenOff.moveIds[0]} {...writtenOff} onClose={() => setWrittenOff(undefined)} />
      )}
      <WriteOffSheet
        visible={isWritingOff}
        product={product}
        onClose={() => setWritingOff(false)}
        onDone={setWrittenOff}
      />
    </>
  )
}

const styles = StyleSheet.create({ faces: { marginHorizontal: 16, marginBottom: 12 } })

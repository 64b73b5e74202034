/** The form in which a product enters the catalogue, or is changed. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { LossNote } from '@/features/catalogue/recipes/RecipeCost'
import { RecipePanel } from '@/features/catalogue/recipes/RecipePanel'
import { BatchesPanel } from '@/features/stock/batches/BatchesPanel'
import { WriteOffUndo, type WrittenOff } from '@/features/stock/expiry/WriteOffUndo'
import { useProduct, useProducts } from '@/store/views/lists'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { CountedByField } from './CountedByField'
import { DetailFields } from './DetailFields'
import { IdentityFields } from './IdentityFields'
import { PackSizeField } from './PackSizeField'
import { PacksEditor } from './PacksEditor'
import { PricedForFields } from './PricedForFields'
import { PriceFields } from './PriceFields'
import { ProductPhotoField } from './ProductPhotoField'
import { StockFields } from './StockFields'
import { useProductEditor } from './useProductEditor'

/**
 * `as const` keeps `icon` the literal 'zoom' instead of any string, which matters wherever a prop
 * takes only certain names.
 */
export const PRODUCT_GONE = {
  icon: 'zoom',
  title: 'لم يعد هذا الصنف موجودًا',
  body: 'ربما حُذف من جهاز آخر.',
} as const

/**
 * Three outcomes of one lookup: a product opens the form, `undefined` gives a page with nothing
 * but its title, and any other empty result says that the product is gone.
 */
export function EditProduct({ id }: { id: RecordId }) {
  const product = useProduct(id)
  // The key ties the form's state to the record. With another `id` React mounts a new editor,
  // where it would otherwise keep what was typed and the pending write-off of the previous
  // product.
  if (product) return <ProductEditor key={id} product={product} />
  // The comparison is strict on purpose. A looser test such as `!product` would catch every empty
  // result here, and the page that tells of a deleted product would never be reached.
  if (product === undefined) return <StatePage title="تعديل صنف" />
  return <StatePage title="صنف" empty={PRODUCT_GONE} />
}

type ProductEditorProps = {
  /** Absent for a new one. */
  product?: Product
  /** A new product's, where it was scanned already. */
  barcode?: string
}

/**
 * Lays out the form around `useProductEditor`, which supplies the values, the setters and `save`.
 * The sections below get them as props, so what is typed in one can change another:
 * `form.trackStock` reaches the recipe panel, and `salePrice` reaches the loss note, the recipe
 * and the packs.
 */
export function ProductEditor({ product, barcode = '' }: ProductEditorProps) {
  const editor = useProductEditor(product, barcode)
  // Whatever is named here stays out of `fields`, and `fields` is spread into the identity, price,
  // stock and detail sections. A value added to the hook's result therefore reaches all four
  // unless it is named here too.
  const {
    save,
    isBusy,
    recipe,
    production,
    followStock,
    photo,
    setPhoto,
    bought,
    known,
    countedBy,
    prices,
    packSize,
    changePacks,
    salePrice,
    proposedPrice,
    priceHint,
    stockHint,
    ...fields
  } = editor
  const catalog = useProducts()
  const { form, offered } = fields
  // Set by the batches panel and emptied when the undo notice closes. The notice is keyed by the
  // first move's id, so a second write-off starts a new notice instead of changing the one on
  // screen.
  const [writtenOff, setWrittenOff] = useState<WrittenOff>()
  // A name of nothing but spaces keeps the save button disabled. Batches need a stored product, so
  // they are missing from a new one. While it is in doubt which unit the price is for,
  // `PacksEditor` gets no unit price, as one that is off by a pack's size would mislead.
  return (
    <Screen>
      <PageHeader back title={product ? 'تعديل صنف' : 'صنف جديد'} />
      <FormScroll
        contentContainerStyle={styles.form}
        footer={
          <FormBar>
            {recipe.shown && <LossNote live={recipe.live} salePrice={salePrice} />}
            <Button busy={isBusy} disabled={!form.name.trim()} onPress={save}>
              {production.isTyped ? 'حفظ وتسجيل الإنتاج' : 'حفظ'}
            </Button>
          </FormBar>
        }
      >
        <IdentityFields {...fields} product={known} />
        <ProductPhotoField imageId={product?.imageId} value={photo} onChange={setPhoto} />
        <PriceFields
          {...fields}
          proposedPrice={proposedPrice}
          priceHint={priceHint}
          recipeCost={recipe.fromRecipe ? recipe.live.cost : undefined}
        />
        <StockFields {...fields} isNew={!product} stockHint={stockHint} bought={bought} />
        {product && <BatchesPanel product={product} onWrittenOff={setWrittenOff} />}
        {recipe.shown && (
          <RecipePanel
            product={product}
            catalog={catalog}
            recipe={recipe}
            salePrice={salePrice}
            tracksStock={form.trackStock}
            run={production.run}
            onRun={production.setRun}
            onProduced={followStock}
          />
        )}
        {offered.packs && (
          <PacksEditor
            rows={form.packs}
            onChange={changePacks}
            unit={form.unit}
            unitPrice={countedBy.isUnitInDoubt ? undefined : salePrice}
            barcode={form.barcode}
            productId={fields.id}
          >
            {packSize && <PackSizeField {...packSize} />}
            {countedBy.goods.length > 0 && <CountedByField {...countedBy} />}
            <PricedForFields {...prices} />
          </PacksEditor>
        )}
        <DetailFields {...fields} />
      </FormScroll>
      {writtenOff && (
        <WriteOffUndo key={writtenOff.moveIds[0]} {...writtenOff} onClose={() => setWrittenOff(undefined)} />
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({ form: { gap: 14, paddingHorizontal: 16, paddingBottom: 24 } })

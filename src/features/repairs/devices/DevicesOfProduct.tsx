/*
 * Shows on one product the numbers of its devices in stock, then what WithoutNumbers has to say
 * about it, with a way to the whole register.
 */
import { router } from 'expo-router'

import type { Product } from '@/core/catalogue/product'
import { useUnitsInStock } from '@/store/views/serialUnits'
import { useHasModule } from '@/store/views/settings'
import { Panel } from '@/ui/panels/Panel'
import { ProductUnits } from './ProductUnits'
import { WithoutNumbers } from './WithoutNumbers'

/** The numbers of a product's devices on the shelf. Nothing for a product that has none. */
export function DevicesOfProduct({ product }: { product: Product }) {
  const isNumbered = useHasModule('serials') && product.serialized
  // The hook has to run on each render, so a product without numbers passes undefined instead of
  // skipping the call.
  const units = useUnitsInStock(isNumbered ? product.id : undefined)
  // An empty list passes, so a numbered product that is out of stock keeps its panel.
  if (!isNumbered || !units) return null
  return (
    <Panel
      title="أجهزته بأرقامها"
      icon="smartphone-2"
      action={{ label: 'الأجهزة', onPress: () => router.push('/devices') }}
    >
      <ProductUnits product={product} units={units} divided />
      <WithoutNumbers productId={product.id} />
    </Panel>
  )
}

/*
 * Shows the sizes of a dish with their prices, and folds open the forms that add a size or copy a
 * recipe between sizes. One piece of state says which form is open, so there is at most one at a
 * time, and both forms close through the same callback. A dish without sizes is shown as a single
 * row for itself.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { sizesOf } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import { hasRecipe } from '@/core/catalogue/recipes'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Amount } from '@/ui/text/Amount'
import { AddSize } from './AddSize'
import { CopyRecipe } from './CopyRecipe'
import type { DishProps } from './DishPage'

/** Each size opens the product that is sold as it, which has its price and its recipe. */
export function Sizes({ dish, entry, catalog, mayChange }: DishProps) {
  const [form, setForm] = useState<'add' | 'copy'>()
  const sizes = sizesOf(entry, catalog)
  // One size alone does not count as a choice. The copy form depends on this too, so it disappears
  // if the sizes drop below two while it is open.
  const hasSizes = sizes.length > 1
  // With 'add' open, pressing its row again closes it, while pressing the copy row swaps to 'copy'
  // in one step.
  const fold = (which: 'add' | 'copy') => setForm((open) => (open === which ? undefined : which))
  const close = () => setForm(undefined)
  return (
    <>
      <Section>الأحجام</Section>
      <Group>
        {hasSizes ? (
          sizes.map(({ label, product }, at) => (
            <SizeRow key={product.id} label={label} product={product} divided={at > 0} />
          ))
        ) : (
          <SizeRow label="حجم واحد" product={dish} />
        )}
        {mayChange && (
          <Row
            divided
            icon="tag-price"
            label="أضف حجمًا"
            hint={
              hasSizes ? 'صنف جديد بسعره، ويسأل الكاشير عن الحجم' : 'مثلًا: صغير وكبير، ويسأل الكاشير عن الحجم'
            }
            expanded={form === 'add'}
            onPress={() => fold('add')}
          />
        )}
        {form === 'add' && <AddSize dish={dish} sizes={sizes} onDone={close} />}
        {mayChange && hasSizes && (
          <Row
            divided
            icon="round-transfer-horizontal"
            label="انسخ المكونات بين الأحجام"
            hint="مكونات حجم إلى حجم آخر، مضروبة في رقم"
            expanded={form === 'copy'}
            onPress={() => fold('copy')}
          />
        )}
        {form === 'copy' && hasSizes && <CopyRecipe sizes={sizes} onDone={close} />}
      </Group>
    </>
  )
}

type SizeRowProps = { label: string; product: Product; divided?: boolean }

/**
 * The row only leads to the product's own page; price and recipe are not edited here.
 */
function SizeRow({ label, product, divided }: SizeRowProps) {
  const { id, name, salePrice } = product
  return (
    <Row
      label={label}
      hint={hasRecipe(product) ? `${name} · له مكونات` : name}
      divided={divided}
      onPress={() => router.push({ pathname: '/product/[id]', params: { id } })}
    >
      <Amount value={salePrice} />
    </Row>
  )
}

/** Asks which size and colour of a style is sold, and how many. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type Product, productsById } from '@/core/catalogue/product'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { formatMoney, lineTotal } from '@/core/values/money'
import { AddToBill } from '@/features/till/AddToBill'
import { SheetBody } from '@/features/till/SheetBody'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Pricer, VariantPicker } from './VariantPicker'

type VariantFormProps = {
  catalog: Rows<Product>
  pricer: Pricer
  decimals: number
  onAdd: (product: Product, qty: number) => void
  onClose: () => void
}

type VariantSheetProps = VariantFormProps & {
  visible: boolean
  /** Counts the openings: each begins with nothing chosen. */
  round: number
  /**
   * While undefined, the sheet has no label and no form is mounted.
   */
  style: ProductStyle | undefined
}

export function VariantSheet({ visible, round, style, ...form }: VariantSheetProps) {
  // The key joins the opening's number and the style's id, so a new round or another style mounts
  // a fresh form, with no piece chosen and the quantity back at 1. Reopening the same style
  // without raising `round` would keep the key, and with it the state of a form that is still
  // mounted.
  return (
    <CardSheet hasOwnList visible={visible} label={style?.name} onClose={form.onClose}>
      {style && <VariantForm key={`${round} ${style.id}`} {...form} style={style} />}
    </CardSheet>
  )
}

/**
 * Follows what the picker shows: its colour switch appears only with more than one colour, so a
 * style in a single colour is asked for the size alone.
 */
function hintFor({ sizes, colours }: ProductStyle): string {
  if (sizes.length === 0) return 'اختر اللون'
  return colours.length > 1 ? 'اختر اللون ثم المقاس' : 'اختر المقاس'
}

function VariantForm(props: VariantFormProps & { style: ProductStyle }) {
  const { style, catalog, pricer, decimals, onAdd, onClose } = props
  const { c } = useTheme()
  // Only the id is kept. The product is looked up on every render, so price and stock come from
  // the current catalogue.
  const [chosenId, setChosenId] = useState<RecordId>()
  const [qty, setQty] = useState(1)
  // A product that has left the catalogue gives undefined here, which disables adding just as if
  // nothing had been chosen.
  const chosen = chosenId ? productsById(catalog).get(chosenId) : undefined
  // Price and promotion come from the same pricer as the tiles, so the total agrees with them.
  // With three decimals, 2 pieces at 8_000 show a total of 16.
  const priced = chosen && pricer(chosen)
  const add = () => {
    // Narrows the type for onAdd, and keeps the sheet open if there is nothing to add.
    if (!chosen) return
    onAdd(chosen, qty)
    onClose()
  }

  return (
    <SheetBody
      title={style.name}
      hint={hintFor(style)}
      foot={
        <AddToBill
          qty={qty}
          onChangeQty={setQty}
          total={priced && formatMoney(lineTotal(priced.price, qty, decimals), decimals)}
          disabled={!chosen}
          onAdd={add}
        />
      }
    >
      <VariantPicker
        style={style}
        catalog={catalog}
        pricer={pricer}
        decimals={decimals}
        value={chosenId}
        onChange={({ productId }) => setChosenId(productId)}
      />
      {priced?.promotion && (
        <View style={[styles.promotion, { backgroundColor: c.paidSoft }]}>
          <Text bold size={13} tone={c.paid}>
            {`${priced.promotion.name}: تخفيض ${priced.promotion.pct}%، بدلًا من ${formatMoney(priced.listPrice, decimals)}`}
          </Text>
        </View>
      )}
    </SheetBody>
  )
}

const styles = StyleSheet.create({
  promotion: { paddingHorizontal: 12, paddingVertical: 8, borderRadius: 10 },
})

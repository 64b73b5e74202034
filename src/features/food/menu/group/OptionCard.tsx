/*
 * Card for one answer of a modifier group: its kind, the product behind it, its label and,
 * depending on the kind, its price and quantity. The card holds no state; every change goes up as
 * a function that turns the option into its next version. The kind decides which fields appear: an
 * add-on has all of them, an omission has no figures, and a note has a price but no product or
 * quantity.
 */
import { StyleSheet, View } from 'react-native'

import type { OptionKind } from '@/core/catalogue/menu'
import { type Product, productsById } from '@/core/catalogue/product'
import { withUnit } from '@/core/catalogue/unitWords'
import { parseQty } from '@/core/values/typedNumbers'
import { useSetting } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type TypedOption, withKind, withProduct } from './groupForm'

type OptionCardProps = {
  option: TypedOption
  /** From 1. */
  place: number
  /** By name. */
  products: readonly { readonly value: string; readonly label: string }[]
  /**
   * Serves to look up the full product by id, while products only fills the picker.
   */
  catalog: readonly Product[]
  /**
   * Takes a function and not a finished option, so that an edit starts from the option as it is
   * when the edit is applied.
   */
  onChange: (edit: (option: TypedOption) => TypedOption) => void
  onRemove: () => void
}

const LONGEST_LABEL = 40

const KINDS = [
  { value: 'add', label: 'إضافة' },
  { value: 'omit', label: 'بدون' },
  { value: 'note', label: 'ملاحظة' },
] as const

/**
 * Typed by OptionKind, so a new kind won't compile until it has an example here.
 */
const EXAMPLES: Readonly<Record<OptionKind, string>> = {
  add: 'مثلًا: جبنة إضافية',
  omit: 'مثلًا: بدون بصل',
  note: 'مثلًا: حار',
}

/**
 * There is no entry for notes, as they have no product. The check on kind before the picker is
 * also what allows the lookup by kind to compile.
 */
const PRODUCT_FIELDS = {
  add: {
    label: 'الصنف الذي يُباع معه',
    placeholder: 'اختر صنفًا',
    hint: 'يُكتب سطرًا في الفاتورة بسعره، ويُخصم من المخزون كأي بيع.',
  },
  omit: {
    label: 'المكوّن الذي يُحذف',
    placeholder: 'اختر مكوّنًا',
    hint: 'يُحذف من مكونات الطبق، فتنقص تكلفته.',
  },
} as const

export function OptionCard({ option, place, products, catalog, onChange, onRemove }: OptionCardProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { kind, label, productId } = option
  // Merges single fields into the option it is handed, not into the one rendered. Two changes in
  // quick succession therefore both survive.
  const change = (fields: Partial<TypedOption>) => onChange((before) => ({ ...before, ...fields }))
  // Choosing a product or a kind goes through withProduct or withKind instead of change, since it
  // can touch more than one field.
  const pick = (id: string) => {
    const product = productsById(catalog).get(id)
    // An id that is not in the catalogue changes nothing.
    if (product) onChange((before) => withProduct(before, product, decimals, catalog))
  }
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <Text role="heading" aria-level={3} bold grow>
          {`الاختيار ${place}`}
        </Text>
        <IconButton label={`احذف الاختيار ${place}`} onPress={onRemove}>
          <LineIcon name="close" size={16} color={c.inkSoft} />
        </IconButton>
      </View>
      <Segmented
        options={KINDS}
        value={kind}
        onChange={(next) => onChange((before) => withKind(before, next))}
      />
      {kind !== 'note' && (
        <Picker {...PRODUCT_FIELDS[kind]} value={productId} options={products} onChange={pick} />
      )}
      <Field label="الاسم على الفاتورة والمطبخ">
        <Input
          placeholder={EXAMPLES[kind]}
          maxLength={LONGEST_LABEL}
          value={label}
          onChangeText={(text) => change({ label: text })}
        />
      </Field>
      {kind !== 'omit' && (
        <Figures option={option} product={productsById(catalog).get(productId)} onChange={change} />
      )}
    </Card>
  )
}

type FiguresProps = {
  option: TypedOption
  product: Product | undefined
  onChange: (fields: Partial<TypedOption>) => void
}

/**
 * Shown for add-ons and notes; the card leaves it out for omissions. Price and quantity stay text
 * here, exactly as typed, and the quantity is parsed just for the hint.
 */
function Figures({ option: { kind, price, qty }, product, onChange }: FiguresProps) {
  const symbol = useSetting('currencySymbol')
  // Only an add-on has a quantity. Its hint counts an empty or zero quantity as 1, in line with
  // the placeholder, so an empty field reads as one unit per dish and a typed 2 as two. Without a
  // product, or with one that has no unit, there is no hint.
  const isAddOn = kind === 'add'
  return (
    <View style={[styles.line, styles.figures]}>
      <View style={styles.half}>
        <Field label={`السعر (${symbol})`} hint={isAddOn ? '0 إذا كان ضمن الوجبة' : 'اختياري'}>
          <NumericInput placeholder="0" value={price} onChangeText={(text) => onChange({ price: text })} />
        </Field>
      </View>
      {isAddOn && (
        <View style={styles.half}>
          <Field
            label="الكمية مع الطبق"
            hint={product?.unit && `يُضاف ${withUnit(parseQty(qty) || 1, product)} إلى كل طبق.`}
          >
            <NumericInput placeholder="1" value={qty} onChangeText={(text) => onChange({ qty: text })} />
          </Field>
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  figures: { alignItems: 'flex-start' },
  half: { flex: 1 },
})

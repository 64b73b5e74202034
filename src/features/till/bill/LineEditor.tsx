/** Changes one line of the bill with the till's own keypad. A field that was not typed in changes nothing. */
import { type Ref, useEffect, useImperativeHandle, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { type ProductPack, packOf, packPrice, qtyForAmount } from '@/core/catalogue/packs'
import { priceInPack } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { CartLine } from '@/core/till/cart'
import type { TypedLine } from '@/core/till/cartLines'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { roundHalfUp, roundTo } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty, unitOf } from '@/core/values/units'
import { chosenState } from '@/ui/controls/chosenState'
import { Segmented } from '@/ui/controls/Segmented'
import { unitOptions } from '@/ui/forms/UnitPicker'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Keypad } from '@/ui/keypad/Keypad'
import { type KeypadValue, useKeypadValue } from '@/ui/keypad/useKeypadValue'
import { Picker } from '@/ui/pickers/Picker'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/** The line whose editor is open, as the rest of the till sees it. */
export type OpenLine = {
  readonly name: string
  /**
   * Does what «تم» does. Nothing comes back while a figure is half typed or can't be sold: the editor then says so, and
   * changes nothing. False when the price was not agreed to.
   */
  readonly takeOver: () => Promise<boolean> | undefined
  /** Takes over the quantity alone, as one more is added to it. The editor stays open, or the bill would move under the thumb. */
  readonly takeQty: () => void
}

type LineEditorProps = {
  ref?: Ref<OpenLine>
  line: CartLine
  /** Absent for goods that were only named. */
  product: Product | undefined
  /** The line may be sold by the pack. */
  packsOn: boolean
  decimals: number
  symbol: string
  canPrice: boolean
  /** It begins at the price, and not at the quantity. */
  asksPrice?: boolean
  /** For a total that follows the keys. */
  onTyped?: (typed?: TypedLine) => void
  onQty: (qty: number) => void
  /** False when it was not agreed to. */
  onPrice: (price: MoneyAmount) => Promise<boolean>
  /** Without a pack, the line counts in the product's own unit. */
  onPack: (product: Product, pack?: ProductPack) => void
  onRemove: () => void
  onClose: () => void
}

const isTyped = ({ value, fresh }: KeypadValue) => !fresh && value !== ''

/** Numbered devices can become fewer here, but not more. */
function canSell({ units }: CartLine, qty: number): boolean {
  return units ? Number.isInteger(qty) && qty > 0 && qty <= units.length : roundTo(qty, 3) > 0
}

/** Goods sold by weight are also asked for by their price. */
function isWeighed({ pack, options }: CartLine, product: Product | undefined): boolean {
  return !pack && !options?.length && unitOf(product?.unit)?.dim === 'mass'
}

export function LineEditor(props: LineEditorProps) {
  const { ref, line, product, packsOn, decimals, symbol, canPrice, asksPrice } = props
  const { onTyped, onQty, onPrice, onPack, onRemove, onClose } = props
  const fields = {
    qty: useKeypadValue(),
    price: useKeypadValue(),
    amount: useKeypadValue(),
  }
  const [mode, setMode] = useState<keyof typeof fields>(asksPrice ? 'price' : 'qty')
  const { qty, price, amount } = fields

  // Numbered devices are counted one by one.
  const packs = (packsOn && !line.options?.length && !line.units && product?.packs) || NO_ROWS
  const byAmount = isWeighed(line, product)
  const typedPrice = isTyped(price) ? parseMoney(price.value, decimals) : undefined
  const bought = isTyped(amount)
    ? qtyForAmount(parseMoney(amount.value, decimals), typedPrice ?? line.unitPrice)
    : null

  // Scales show three decimals. What an amount buys is finer, or it would cost another amount.
  const typedQty = bought ?? (isTyped(qty) ? roundTo(parseQty(qty.value), 3) : undefined)

  useEffect(() => {
    onTyped?.({ key: line.key, qty: typedQty, price: typedPrice })
    return () => onTyped?.()
  }, [onTyped, line.key, typedQty, typedPrice])

  const apply = () => {
    if (typedQty !== undefined) onQty(typedQty)
    const isAgreed = typedPrice === undefined ? Promise.resolve(true) : onPrice(typedPrice)
    onClose()
    return isAgreed
  }

  /**
   * What was typed before the pack was chosen counts packs: "5", «كرتون». What an amount buys is weighed. The price may have been that
   * of one piece.
   */
  const choosePack = (sold: Product, pack?: ProductPack) => {
    onPack(sold, pack)
    if (bought === null && typedQty !== undefined && canSell(line, typedQty)) onQty(typedQty)
    if (typedPrice) void onPrice(roundHalfUp(priceInPack(typedPrice, line.pack, pack, packPrice(sold, pack))))
  }

  // Only who says «تم» means a figure that comes to nothing.
  const isWhole =
    !(isTyped(amount) && bought === null) &&
    canSell(line, typedQty ?? (qty.fresh ? line.qty : 0)) &&
    (price.fresh || parseMoney(price.value, decimals) > 0)
  const [wasHeldUp, setHeldUp] = useState(false)
  useImperativeHandle(ref, () => ({
    name: line.name,
    takeOver: () => {
      setHeldUp(!isWhole)
      return isWhole ? apply() : undefined
    },
    takeQty: () => {
      if (typedQty !== undefined && canSell(line, typedQty)) onQty(typedQty)
      qty.setValue()
      amount.setValue()
    },
  }))

  return (
    <View style={styles.editor}>
      <Head name={line.name} isHeldUp={wasHeldUp && !isWhole} onRemove={onRemove} />
      {product && packs.length > 0 && (
        <UnitChoice product={product} packs={packs} unit={line.pack?.unit ?? ''} onPack={choosePack} />
      )}
      <View style={styles.fields}>
        <Figure
          label={line.pack ? `الكمية (${line.pack.unit})` : 'الكمية'}
          value={String(qty.fresh || bought ? roundQty(bought ?? line.qty) : qty.value)}
          isActive={mode === 'qty'}
          onPress={() => setMode('qty')}
        />
        <Figure
          label={`السعر (${symbol})`}
          value={price.fresh ? toDecimalString(line.unitPrice, decimals) : price.value}
          isActive={mode === 'price'}
          isLocked={!canPrice}
          onPress={() => setMode('price')}
        />
        {byAmount && (
          <Figure
            label={`بالمبلغ (${symbol})`}
            value={amount.value}
            isActive={mode === 'amount'}
            onPress={() => setMode('amount')}
          />
        )}
      </View>
      <View style={styles.keys}>
        <View style={styles.keypad}>
          <Keypad onPress={fields[mode].press} />
        </View>
        <ApplyButton onPress={apply} />
      </View>
    </View>
  )
}

type HeadProps = { name: string; isHeldUp: boolean; onRemove: () => void }

function Head({ name, isHeldUp, onRemove }: HeadProps) {
  const { c } = useTheme()
  return (
    <View style={styles.head}>
      {isHeldUp ? (
        <Text role="alert" bold numberOfLines={1} grow tone={c.debt}>
          أكمل ما كتبته، أو اضغط «تم»
        </Text>
      ) : (
        <Text bold numberOfLines={1} grow>
          {name}
        </Text>
      )}
      <Pressable role="button" onPress={onRemove} style={styles.remove}>
        <FlatIcon name="trash-bin-trash" size={18} color={c.debt} />
        <Text bold size={13} tone={c.debt}>
          احذفه
        </Text>
      </Pressable>
    </View>
  )
}

type UnitChoiceProps = Pick<LineEditorProps, 'onPack'> & {
  product: Product
  packs: readonly ProductPack[]
  /** That of the line's pack, or the empty text. */
  unit: string
}

function UnitChoice({ product, packs, unit, onPack }: UnitChoiceProps) {
  const choose = (chosen: string) => {
    if (chosen !== unit) onPack(product, packOf(product, chosen) ?? undefined)
  }
  const options = unitOptions({ base: product.unit, packs })
  return packs.length === 1 ? (
    <Segmented options={options} value={unit} onChange={choose} />
  ) : (
    <Picker title="الوحدة" flow={false} options={options} value={unit} onChange={choose} />
  )
}

type FigureProps = {
  label: string
  value: string
  isActive: boolean
  isLocked?: boolean
  onPress: () => void
}

/** One of the figures that the keypad types. */
function Figure({ label, value, isActive, isLocked, onPress }: FigureProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={`${label}: ${value || '0'}`}
      {...chosenState(isActive)}
      disabled={isLocked}
      onPress={onPress}
      style={[
        styles.figure,
        { backgroundColor: c.card, borderColor: isActive ? c.accent : c.rule },
        isLocked && styles.dimmed,
      ]}
    >
      <Muted size={11} numberOfLines={1}>
        {label}
      </Muted>
      <FittedNum bold size={20}>
        {value || '0'}
      </FittedNum>
    </Pressable>
  )
}

function ApplyButton({ onPress }: { onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.apply, { backgroundColor: c.accent }, pressed && styles.pressed]}
    >
      <LineIcon name="check" size={26} stroke={2.6} color={c.accentInk} />
      <Text bold size={17} tone={c.accentInk}>
        تم
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  editor: { gap: 8, paddingHorizontal: 12, paddingVertical: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  remove: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: TOUCH_TARGET,
    marginVertical: -4,
    paddingHorizontal: 8,
  },
  fields: { flexDirection: 'row', gap: 8 },
  // The border keeps its width, so that nothing moves when another field is chosen.
  figure: {
    flex: 1,
    minWidth: 0,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderWidth: 2,
    borderRadius: 12,
  },
  dimmed: { opacity: 0.45 },
  keys: { flexDirection: 'row', gap: 8 },
  keypad: { flex: 1 },
  apply: { width: 76, alignItems: 'center', justifyContent: 'center', gap: 4, borderRadius: 14 },
  pressed: { opacity: 0.85 },
})

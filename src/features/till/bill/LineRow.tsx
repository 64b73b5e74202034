/*
 * Draws one line of the bill: its place, name, wishes, batch, devices, quantity, shortage and
 * amount, with buttons to step the quantity. Two versions of the line come in. What the bill holds
 * gives the name, the batch, the devices and the step buttons, while the version with the unsaved
 * typing gives the quantity, the shortage and the amount. The row changes nothing itself and
 * reports presses by the line's key. A press area lies under the whole content, so the parts above
 * it must let touches through unless they are buttons.
 */
import { memo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { type Product, roundStock } from '@/core/catalogue/product'
import { lineAmount } from '@/core/food/cartItems'
import { addOnsOf } from '@/core/food/dishChoice'
import { kitchenName } from '@/core/food/kitchenTickets'
import type { RecordId } from '@/core/records/record'
import { isExpired, type LiveBatch } from '@/core/stock/batches'
import { ALL_EXPIRED, batchName } from '@/core/stock/expiryWords'
import { unitNumbers } from '@/core/stock/serials'
import { shortageNote } from '@/core/stock/shortage'
import type { CartLine } from '@/core/till/cart'
import { goodsDrawn } from '@/core/till/lineBatch'
import { formatMoney } from '@/core/values/money'
import { useCurrentDay } from '@/store/views/currentDay'
import { useProduct } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { chosenState } from '@/ui/controls/chosenState'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { leading, TOUCH_TARGET } from '@/ui/theme/tokens'
import { QtyAtPrice } from './QtyAtPrice'

type LineRowProps = {
  line: CartLine
  /** Its place on the bill, from 1. */
  place: number
  /** The same with what is typed into its editor, which is not taken over yet. */
  typed: CartLine
  decimals: number
  selected: boolean
  /** It was just added. */
  flash: boolean
  /** The batches that the line may be sold from; absent where none can be chosen. */
  live: readonly LiveBatch[] | undefined
  /**
   * Gets no key when the selected row is pressed again, which closes the selection.
   */
  onSelect: (key?: string) => void
  /**
   * No floor is set here: at a quantity of 1, minus still reports -1, and the receiver decides
   * what that means.
   */
  onBump: (key: string, by: 1 | -1) => void
  onBatch: (key: string) => void
  /**
   * Without it the devices are listed with no button to remove them.
   */
  onRemoveUnit?: (key: string, unitId: RecordId) => void
  /** Numbered devices become more only by picking the next one. */
  onMoreUnits?: (productId: RecordId) => void
}

/**
 * Also goes into the margin that makes room for the shortage note, so the note's text and that
 * margin must use the same size.
 */
const NOTE_SIZE = 12
/**
 * How far the quantity and the note each move up. A note of line height L adds L - 2 × 4, and
 * `besidesNote` takes off the same with two margins of 4 - L / 2. With L = 18 that is 10 added and
 * 2 × -5, so the height stays as it was.
 */
const CLOSER = 4

/**
 * `memo` compares the props shallowly. The callbacks take the key as an argument, so the same
 * functions can serve all rows. A callback made anew on each render of the parent would make each
 * row draw again.
 */
export const LineRow = memo(function LineRow(props: LineRowProps) {
  const { line, place, typed, decimals, selected, flash, live } = props
  const { onSelect, onBump, onBatch, onRemoveUnit, onMoreUnits } = props
  const { key, name, qty, productId, pack, units } = line
  const { c } = useTheme()
  // The hook runs for goods without a product as well, since hooks may not be called
  // conditionally. A null becomes undefined, which is what the batch label accepts.
  const product = useProduct(productId) ?? undefined
  // Stock is counted in the product's own unit, so packs are converted first: 2 cartons of 12 are
  // checked as 24 pieces. It follows the typing, so the warning shows before the figure is taken
  // over.
  const shortage = product && shortageNote(typed.qty * (pack?.per ?? 1), product)
  // Selection wins over the flash of a line just added. With neither, the row has no ground of its
  // own.
  const ground = (selected && c.accentSoft) || (flash && c.paidSoft) || undefined

  // The step buttons are drawn where the stored quantity is whole, not the typed one: while 1.5 is
  // typed over a 2 they stay in place. A line of 0.4 kilos has none.
  const addOne = () => {
    // Another device needs its own number, so the request goes out by product and the quantity is
    // not raised here. Minus has no such case and goes through `onBump` for devices too.
    if (units && productId && onMoreUnits) onMoreUnits(productId)
    else onBump(key, 1)
  }

  // The absolutely placed Pressable comes first among its siblings, which puts it beneath them.
  // The texts ignore touches and the containers pass them on, so a press on the name or the amount
  // selects the row, while the batch and device buttons keep theirs.
  return (
    <View
      style={[
        styles.row,
        { backgroundColor: ground, borderColor: c.ruleSoft },
        place > 1 && { borderTopWidth: StyleSheet.hairlineWidth },
      ]}
    >
      <View style={styles.main}>
        {/* Under what it selects, which has buttons of its own. */}
        <Pressable
          role="button"
          aria-label={`${name}، ${roundStock(typed.qty)}`}
          {...chosenState(selected)}
          onPress={() => onSelect(selected ? undefined : key)}
          style={StyleSheet.absoluteFill}
        />
        <Num size={11} tone={c.muted} style={[styles.place, styles.shown]}>
          {place}
        </Num>
        <View style={[styles.words, shortage && styles.besidesNote]}>
          <View style={styles.shown}>
            <Text bold numberOfLines={3}>
              {line.options?.length ? kitchenName(line) : name}
            </Text>
            <DishOptions line={line} decimals={decimals} />
          </View>
          {live && live.length > 0 && (
            <BatchLabel line={line} product={product} live={live} onPress={() => onBatch(key)} />
          )}
          {units && <LineUnits line={line} onRemove={onRemoveUnit} />}
          <View style={[styles.shown, shortage && styles.closer]}>
            <Quantity line={typed} decimals={decimals} />
          </View>
          {shortage && (
            <Text size={NOTE_SIZE} tone={c.debt} numberOfLines={1} style={[styles.shown, styles.closer]}>
              {shortage}
            </Text>
          )}
        </View>
        <Num bold style={styles.shown}>
          {formatMoney(lineAmount(typed, decimals), decimals)}
        </Num>
      </View>
      {Number.isInteger(qty) && (
        <>
          <StepButton icon="minus" label="أنقص واحدًا" onPress={() => onBump(key, -1)} />
          <StepButton icon="plus" label="زد واحدًا" onPress={addOne} />
        </>
      )}
    </View>
  )
})

type PartProps = { line: CartLine; decimals: number }

/** What the customer wished of a dish. */
function DishOptions({ line: { options = [], note }, decimals }: PartProps) {
  const { c } = useTheme()
  // A note alone is enough to draw the text. It then stands without the dot that otherwise parts
  // it from the options.
  if (options.length === 0 && !note) return null
  // A Set compares objects by identity, so an option gets its plus sign and price only if
  // `addOnsOf` returned that very object and not a copy. Omitted things are told apart by their
  // kind, in bold and in the debt colour.
  const addOns = new Set(addOnsOf(options))
  return (
    <Text size={12} tone={c.inkSoft} numberOfLines={3}>
      {options.map((option, at) => (
        <Text
          // biome-ignore lint/suspicious/noArrayIndexKey: they never change their places
          key={at}
          size={12}
          bold={option.kind === 'omit'}
          tone={option.kind === 'omit' ? c.debt : c.inkSoft}
        >
          {at > 0 && '، '}
          {addOns.has(option) ? `+ ${option.label}` : option.label}
          {addOns.has(option) && option.price ? ` ${formatMoney(option.price, decimals)}` : ''}
        </Text>
      ))}
      {note && <Muted size={12}>{options.length > 0 ? ` · ${note}` : note}</Muted>}
    </Text>
  )
}

/**
 * Is given the line with the typing in it. The mark for a changed price needs a product too, so
 * goods that were only named never carry it.
 */
function Quantity({ line, decimals }: PartProps) {
  const { c } = useTheme()
  const { productId, priceTouched } = line
  return (
    <View style={styles.quantity}>
      <QtyAtPrice line={line} decimals={decimals} size={12} />
      {productId && priceTouched && (
        <Text size={12} tone={c.warn}>
          سعر معدّل
        </Text>
      )}
    </View>
  )
}

type BatchLabelProps = {
  line: CartLine
  product: Product | undefined
  live: readonly LiveBatch[]
  onPress: () => void
}

function BatchLabel({ line, product, live, onPress }: BatchLabelProps) {
  const { c } = useTheme()
  // The same day serves the choice of batch, its wording and its colour, so the three can't
  // disagree around midnight.
  const today = useCurrentDay()
  const dateFormat = useSetting('dateFormat')
  // The batch chosen on the line goes in together with all that may be sold. When nothing comes
  // back the label says that all are expired.
  const drawn = goodsDrawn(product, live, line.batchId, today)
  // The debt colour covers two cases: no batch to draw from, and one that is drawn but expired.
  // The second still shows its own name.
  const label = drawn ? batchName(drawn, dateFormat, today) : ALL_EXPIRED
  return (
    <Pressable
      role="button"
      aria-label={`${label}، اختر تاريخ الانتهاء`}
      onPress={onPress}
      style={({ pressed }) => [styles.batch, pressed && styles.pressed]}
    >
      <Text bold size={12} tone={drawn && !isExpired(drawn, today) ? c.accentFg : c.debt}>
        {label}
      </Text>
    </Pressable>
  )
}

type LineUnitsProps = { line: CartLine; onRemove: LineRowProps['onRemoveUnit'] }

/** The numbered devices that the line sells. */
function LineUnits({ line: { key, units }, onRemove }: LineUnitsProps) {
  const { c } = useTheme()
  // The number shrinks before the button beside it does, so a long serial can't push the button
  // out.
  return (
    <View style={styles.units}>
      {units?.map((unit) => (
        <View key={unit.id} style={[styles.unit, { backgroundColor: c.paperAlt }]}>
          <Num size={12} style={[styles.serial, styles.shown]}>
            {unitNumbers(unit)}
          </Num>
          {onRemove && (
            <Pressable
              role="button"
              aria-label={`أزل الجهاز ${unit.serial}`}
              onPress={() => onRemove(key, unit.id)}
              style={({ pressed }) => [styles.removeUnit, pressed && styles.pressed]}
            >
              <LineIcon name="close" size={14} color={c.inkSoft} />
            </Pressable>
          )}
        </View>
      ))}
    </View>
  )
}

type StepButtonProps = { icon: 'minus' | 'plus'; label: string; onPress: () => void }

/**
 * Has an icon and no text, so `label` is all that a screen reader can say of it.
 */
function StepButton({ icon, label, onPress }: StepButtonProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [
        styles.step,
        { backgroundColor: c.card, borderColor: c.rule },
        pressed && styles.pressed,
      ]}
    >
      <LineIcon name={icon} color={c.accentFg} stroke={2.5} />
    </Pressable>
  )
}

/**
 * `box-none` lets a container's own area pass touches to what lies beneath while its children
 * still take theirs, and `none` shuts out the children too. A new button in the row must therefore
 * not sit inside `shown`. The -8 at the end of `removeUnit` cancels the chip's padding, so the
 * press area reaches the chip's edge.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: 12, paddingVertical: 6 },
  main: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    pointerEvents: 'box-none',
  },
  shown: { pointerEvents: 'none' },
  place: { minWidth: 14 },
  words: { flex: 1, pointerEvents: 'box-none' },
  // The row keeps its height with a note: if it grew, the buttons of the next would move from under the thumb.
  besidesNote: { marginVertical: CLOSER - leading(NOTE_SIZE) / 2 },
  closer: { marginTop: -CLOSER },
  quantity: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 6 },
  // For the thumb it reaches into the lines above and below.
  batch: { alignSelf: 'flex-start', justifyContent: 'center', minHeight: TOUCH_TARGET, marginVertical: -6 },
  units: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, pointerEvents: 'box-none' },
  unit: {
    flexDirection: 'row',
    alignItems: 'center',
    maxWidth: '100%',
    minHeight: 32,
    paddingHorizontal: 8,
    borderRadius: 8,
    pointerEvents: 'box-none',
  },
  serial: { flexShrink: 1 },
  removeUnit: {
    alignItems: 'center',
    justifyContent: 'center',
    width: TOUCH_TARGET,
    height: 32,
    marginEnd: -8,
  },
  step: {
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 12,
  },
  pressed: { opacity: 0.6 },
})

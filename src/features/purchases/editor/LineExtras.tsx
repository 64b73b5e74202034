/*
 * Adds to a bill line what only some goods need: a choice of unit, an expiry day and a batch code,
 * with hints that doubt the typed price. The hints compare in the home currency, so the typed cost
 * is first multiplied by the bill's rate; a cost proposed by the books goes the other way and is
 * divided by it. Hints only warn and change nothing, while the fields write to the line through
 * the shared actions. Where a unit can be chosen, the doubts are raised beside that choice and the
 * plain check against the sale price is left out.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Books } from '@/core/books'
import { baseUnitOf, type ProductPack, packCost, packPrice } from '@/core/catalogue/packs'
import { likelyCost, unitPriced } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { asBilled, asWithout } from '@/core/purchases/asBilled'
import { formatDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney, parseUnitCost } from '@/core/values/money'
import { isFarMore } from '@/core/values/numbers'
import { OtherUnitHint } from '@/features/catalogue/OtherUnitHint'
import { type UnitChoice, useUnitChoice } from '@/features/sales/editor/useUnitChoice'
import { getData, useData } from '@/store/state/snapshot'
import { useUnitMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { UnitPicker } from '@/ui/forms/UnitPicker'
import { useIsTyped } from '@/ui/forms/useIsTyped'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ClearableBox } from '@/ui/pickers/ChoiceBox'
import { DayPicker } from '@/ui/pickers/DayPicker'
import { FittedNum } from '@/ui/text/FittedNum'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { rateOf } from './formFigures'
import { useFormValue, useHeldForm } from './heldForm'
import { hasTypedSerials } from './numberedLines'
import { billDecimals, type PurchaseForm } from './purchaseForm'
import { boughtIn, keepsForGood, type PurchaseFormLine } from './purchaseLine'
import type { LineActions } from './useLineEditing'

type LineExtrasProps = {
  line: PurchaseFormLine
  /**
   * Undefined for goods that the catalogue does not hold, among them those that become a product
   * with this bill.
   */
  product: Product | undefined
  takesExpiry: boolean
  actions: LineActions
}

/** What only some goods ask for: the unit in which they came, their last day and the code of their batch. */
export function LineExtras({ line, product, takesExpiry, actions }: LineExtrasProps) {
  const choice = useUnitChoice(useHeldForm().get().saved, line, product)
  // Numbers are given piece by piece.
  const asksUnit = choice.offered.length > 0 && !hasTypedSerials(line)
  // Either the unit field or the check against the sale price, not both. Goods that are no product
  // and are not to become one get neither, as there is nothing to compare with.
  return (
    <>
      {asksUnit ? (
        <UnitField line={line} product={product} actions={actions} choice={choice} />
      ) : (
        (product || line.toCatalogue) && <FarAboveSale line={line} product={product} />
      )}
      {takesExpiry && (
        <View style={styles.row}>
          <ExpiryField line={line} actions={actions} />
          <BatchCode line={line} actions={actions} />
        </View>
      )}
    </>
  )
}

/** In the shop's own currency. */
function useTypedCost({ cost, exactCost }: PurchaseFormLine): MoneyAmount {
  const rate = useFormValue(rateOf)
  const decimals = useFormValue(billDecimals)
  // Gives an amount that can stand beside the catalogue's prices: 110 typed in lira at a rate of
  // 0.2 comes to 22 dinars.
  return parseUnitCost(cost, decimals, exactCost) * rate
}

/** Nobody has said what a sack of the goods holds, and yet its price is typed for a kilo. */
function FarAboveSale({ line, product }: Pick<LineExtrasProps, 'line' | 'product'>) {
  const { c } = useTheme()
  const { homeDecimals } = useHeldForm().get()
  const isTyped = useIsTyped(line.cost, line.auto)
  const isSaleTyped = useIsTyped(line.salePrice ?? '')
  const cost = useTypedCost(line)
  // Goods that become a product with this bill sell for what is typed beside them.
  const salePrice = product ? product.salePrice : parseMoney(line.salePrice, homeDecimals)
  // Waits until both prices have come to rest. A sale price of 150 passes through 15 while it is
  // typed, and a cost of 160 would be doubted against that.
  if (!isTyped || !isSaleTyped) return null
  // The sale price is tried first, and the last cost only where that raises no doubt. For goods
  // sold at 5 a kilo, 220 is doubted and 4.4 is not. A product still to be made has no last cost,
  // so its check ends here.
  if (!isFarMore(cost, salePrice)) return product ? <FarAboveLast line={line} product={product} /> : null
  const unit = baseUnitOf(product ?? {})
  return (
    <Hint tone={c.warn}>
      {`السعر أعلى بكثير من سعر بيع «${unit}». اكتب الكمية وسعر الشراء لكل «${unit}»، لا للعبوة.`}
    </Hint>
  )
}

/**
 * The pack is the unit that the typed cost is for; without one it is the product's base unit.
 */
type FarAboveLastProps = { line: PurchaseFormLine; product: Product; pack?: ProductPack }

/** Flour has no sale price to doubt it by, and what is baked of it would cost as much. */
function FarAboveLast({ line, product, pack }: FarAboveLastProps) {
  const { c } = useTheme()
  const { saved } = useHeldForm().get()
  const supplier = useFormValue((form) => form.supplier)
  const written = useUnitMoneyText()
  const isTyped = useIsTyped(line.cost, line.auto)
  const cost = useTypedCost(line)
  const last = useData((books) => {
    // False while the price is still being typed, which skips the look through the books and
    // leaves nothing to compare.
    const costed = isTyped && asCosted(product, line, { saved, supplier }, books)
    // That of a sack is doubted beside its unit.
    const isOfOther = costed && unitPriced(cost, pack, costed)
    const known = costed && !isOfOther ? packCost(costed, pack) : 0
    // Gives the earlier cost itself, for the hint to name: 20 typed where flour had cost 2 returns
    // that 2, and 2.2 returns undefined. A known cost of 0 shows no hint whichever way isFarMore
    // answers, since 0 and undefined both draw nothing below.
    return isFarMore(cost, known) ? known : undefined
  })
  return last ? <Hint tone={c.warn}>{`السعر أضعاف ما كان آخر مرة (${written(last)}). تأكّد منه.`}</Hint> : null
}

/**
 * The choice is handed down, because LineExtras needs it already to decide whether this field is
 * drawn.
 */
type UnitFieldProps = Omit<LineExtrasProps, 'takesExpiry'> & { choice: UnitChoice }

function UnitField({ line, product, actions, choice }: UnitFieldProps) {
  const { offered, chosen, saidWith } = choice
  const { saved } = useHeldForm().get()
  const supplier = useFormValue((form) => form.supplier)
  const rate = useFormValue(rateOf)
  const decimals = useFormValue(billDecimals)
  const cost = useTypedCost(line)
  const choose = (pack: ProductPack | undefined) => {
    // Reads the books at the tap with getData: the cost is needed once, so the field need not be
    // redrawn when they change.
    const costed = product && asCosted(product, line, { saved, supplier }, getData())
    // The books know costs in the home currency, but the price field is in the bill's: at a rate
    // of 0.2 a known 22 dinars is 110 lira.
    const knownCost = costed && likelyCost(costed, pack) / rate
    // Tells a price that is already above what the present unit sells for. With pieces sold at 30,
    // a typed 270 was hardly meant for one piece and can stand as the price of a dozen; 20 is
    // below it and becomes 240 for the dozen. This decides even where no cost is known.
    const isDear = product !== undefined && product.salePrice > 0 && cost > packPrice(product, chosen)
    // The shown unit is written into the line first, so that boughtIn converts from what the
    // picker displays, also where the line itself names no pack. What saidWith gives is spread
    // last and wins over the converted line.
    actions.change(line.key, (now) => ({
      ...boughtIn({ ...now, pack: chosen }, pack, decimals, knownCost, isDear),
      ...saidWith(pack),
    }))
  }
  return (
    <>
      <UnitPicker label="وحدة الشراء" base={product?.unit} packs={offered} value={chosen} onChange={choose} />
      {product && (
        <OtherUnitHint
          unitField="وحدة الشراء"
          product={product}
          pack={chosen}
          price={line.cost}
          auto={line.auto}
          meantFor={(books) => unitPriced(cost, chosen, asCosted(product, line, { saved, supplier }, books))}
        />
      )}
      {product && <FarAboveLast line={line} product={product} pack={chosen} />}
    </>
  )
}

/** The product at what one has cost before this line. */
function asCosted(
  product: Product,
  line: PurchaseFormLine,
  { saved, supplier }: Pick<PurchaseForm, 'saved' | 'supplier'>,
  books: Books,
): Product {
  // A saved line must not be measured against itself, so the product is taken as it stands without
  // this bill. A new line, also one added to a saved bill, is measured by what was billed before,
  // with regard to the chosen supplier.
  return saved && line.saved ? asWithout(saved, product, books) : asBilled(product, supplier?.id, books)
}

type BatchFieldProps = Pick<LineExtrasProps, 'line' | 'actions'>

const NEVER = 'لا ينتهي'

function ExpiryField({ line, actions }: BatchFieldProps) {
  const { key, name, expiresAt } = line
  const { c } = useTheme()
  // Keeps how the picker was opened, not only that it is open: flow is passed on only where the
  // field was reached from the one before.
  const [picking, setPicking] = useState<'tapped' | 'reached'>()
  const format = useSetting('dateFormat')
  // False as soon as the line has a day, so a chosen day is never hidden behind the words for
  // goods that do not expire.
  const keeps = useData(({ purchases }) => !expiresAt && keepsForGood(line, purchases))
  const day = expiresAt && formatDay(expiresAt, format)
  const written = keeps ? NEVER : day
  // Writes both fields in one change, so they cannot contradict each other: picking a day takes
  // back that the goods never expire, and clearing leaves neither.
  const set = (day: string | undefined, neverExpires = false) =>
    actions.change(key, (now) => ({ ...now, expiresAt: day, neverExpires }))
  return (
    <View style={styles.half}>
      <Field label="تاريخ الانتهاء">
        <ClearableBox
          aria-label={written ? `تاريخ الانتهاء ${written}` : 'اختيار تاريخ الانتهاء'}
          reachable={!written}
          onReach={() => setPicking('reached')}
          onPress={() => setPicking('tapped')}
          onCard
          mark={<LineIcon name="calendar" color={c.muted} />}
          clearLabel="مسح تاريخ الانتهاء"
          onClear={written ? () => set(undefined) : undefined}
        >
          {day ? (
            <FittedNum style={styles.half}>{day}</FittedNum>
          ) : (
            <Text tone={keeps ? c.ink : c.muted} numberOfLines={1} grow>
              {keeps ? NEVER : 'اختر التاريخ'}
            </Text>
          )}
        </ClearableBox>
      </Field>
      {!written && (
        <View style={styles.link}>
          <TextLink
            label={NEVER}
            accessibilityLabel={`${NEVER}، ${name}`}
            onPress={() => set(undefined, true)}
          />
        </View>
      )}
      <DayPicker
        visible={picking !== undefined}
        // After a tap the walk would go past the next line's quantity, which is filled with 1 and not typed yet.
        flow={picking === 'reached'}
        title={`انتهاء «${name}»`}
        value={expiresAt ?? isoDay()}
        future
        onPick={(day) => {
          // The day is written before the picker closes; picking goes through its own callback and
          // does not count on onClose.
          set(day)
          setPicking(undefined)
        }}
        onClose={() => setPicking(undefined)}
      />
    </View>
  )
}

function BatchCode({ line: { key, batchCode }, actions }: BatchFieldProps) {
  const [isOpen, setOpen] = useState(false)
  // Tests for undefined and not for emptiness: a code that is deleted to be typed anew is an empty
  // text, and its field must not fold back into the link under the user's hands.
  if (!isOpen && batchCode === undefined) {
    return (
      <View style={[styles.half, styles.link]}>
        <TextLink label="+ رقم اللوت" onPress={() => setOpen(true)} />
      </View>
    )
  }
  // Takes the focus only when opened by the link; a stored code shows its field at once and leaves
  // the focus where it is.
  return (
    <View style={styles.half}>
      <Field label="رقم اللوت (اختياري)">
        <Input
          autoFocus={isOpen}
          autoCapitalize="characters"
          autoCorrect={false}
          maxLength={40}
          value={batchCode ?? ''}
          onChangeText={(text) => actions.change(key, (now) => ({ ...now, batchCode: text }))}
          style={[figureFieldStyle, styles.leftToRight]}
        />
      </Field>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  half: { flex: 1 },
  link: { justifyContent: 'flex-end', paddingBottom: 4 },
  leftToRight: { writingDirection: 'ltr' },
})

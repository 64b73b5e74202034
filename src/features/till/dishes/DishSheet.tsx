/** Asks how the customer wants a dish: its size, its options, and a word to the kitchen. */
import { useMemo, useRef, useState } from 'react'
import type { ScrollView, TextInput } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { choiceProblem, type DishChoice, dishAmount } from '@/core/food/dishChoice'
import type { CartDish } from '@/core/till/cartLines'
import { formatMoney, formatMoneyWithSymbol } from '@/core/values/money'
import { AddToBill } from '@/features/till/AddToBill'
import { PayButton } from '@/features/till/bill/PayButton'
import { SheetBody } from '@/features/till/SheetBody'
import type { Pricer } from '@/features/till/variants/VariantPicker'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Money } from '@/ui/text/Money'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { dishLine, type MenuSources, offeredBy, openingChoice, pickedOf, togglePick } from './dishForm'
import { OptionGroup } from './OptionGroup'

type DishFormProps = MenuSources & {
  /** How many to begin with. */
  qty?: number
  /** It is taken in exchange for one piece, so nobody is asked how many. */
  isOne?: boolean
  /**
   * Prices both the sizes on offer and the finished line, so the price beside a size is the one
   * that is charged for it.
   */
  pricer: Pricer
  decimals: number
  symbol: string
  onAdd: (line: CartDish) => void
  onClose: () => void
}

type DishSheetProps = DishFormProps & {
  visible: boolean
  /** Counts the openings: each begins with the default choice. */
  round: number
  base: Product | undefined
}

/**
 * Three sizes still fit side by side; a fourth turns the row into a Picker.
 */
const MOST_SEGMENTS = 3
const LONGEST_NOTE = 120
const NOTE = 'ملاحظة للمطبخ'

/**
 * The CardSheet stays mounted while hidden, so the key is what resets the form: a new round or
 * another dish mounts a fresh one. Without a base there is no form at all.
 */
export function DishSheet({ visible, round, base, ...form }: DishSheetProps) {
  return (
    <CardSheet hasOwnList visible={visible} label={base?.name} onClose={form.onClose}>
      {base && <DishForm key={`${round} ${base.id}`} {...form} base={base} />}
    </CardSheet>
  )
}

function DishForm({
  base,
  qty,
  isOne,
  pricer,
  decimals,
  symbol,
  onAdd,
  onClose,
  ...menu
}: DishFormProps & { base: Product }) {
  const { c } = useTheme()
  const { catalog, menu: entries, groups, stations } = menu
  // The rest object menu is new on every render. Tying the memo to its four lists keeps sources
  // the same object until one of them changes; otherwise offeredBy below would run again each
  // time.
  const sources = useMemo(
    () => ({ catalog, menu: entries, groups, stations }),
    [catalog, entries, groups, stations],
  )
  const offered = useMemo(() => offeredBy(base, sources), [base, sources])
  // Runs once for each mount, so a later change of qty has no effect on an open sheet.
  // openingChoice rounds the number and keeps it at 1 or more: 2.6 begins as 3.
  const [choice, setChoice] = useState(() => openingChoice(base, qty, sources))
  // Merges into the current state and not into the choice of this render, so two changes in quick
  // succession both count.
  const change = (fields: Partial<DishChoice>) => setChoice((current) => ({ ...current, ...fields }))

  const list = useRef<ScrollView>(null)
  const note = useRef<TextInput>(null)
  /** The keyboard takes room from the list, at whose end the note is being written. */
  const keepNoteInView = () => {
    // Runs on each layout of the body, and the keyboard is not the only cause of one. The focus
    // test keeps the list from jumping to its end while options are being picked.
    if (note.current?.isFocused()) list.current?.scrollToEnd()
  }

  // Null means that the choice can be sold; the buttons test for exactly that.
  const problem = choiceProblem(choice, sources)
  // Worked out anew on each render, so the price in the head, the total and the line handed to
  // onAdd come from the same choice.
  const line = dishLine(choice, sources, pricer)
  // The head shows the unit price of the size alone, whereas this is the amount of the whole line
  // for the chosen number.
  const total = formatMoney(dishAmount({ ...line, qty: choice.qty }, decimals), decimals)
  // Makes no check of its own: both buttons are given disabled while there is a problem. The line
  // is handed over before the sheet closes.
  const add = () => {
    onAdd(line)
    onClose()
  }

  return (
    <SheetBody
      title={base.name}
      aside={<Money value={line.unitPrice} decimals={decimals} symbol={symbol} />}
      reserved={230}
      ref={list}
      onLayout={keepNoteInView}
      foot={
        <>
          {problem && (
            <Text role="status" bold size={13} tone={c.warn}>
              {problem}
            </Text>
          )}
          {isOne ? (
            <PayButton label="يأخذه الزبون" total={total} disabled={problem !== null} onPress={add} />
          ) : (
            <AddToBill
              qty={choice.qty}
              onChangeQty={(count) => change({ qty: count })}
              total={total}
              disabled={problem !== null}
              onAdd={add}
            />
          )}
        </>
      }
    >
      <SizeChoice
        sizes={offered.sizes}
        value={choice.productId}
        onChange={(productId) => change({ productId })}
        detailOf={(product) => formatMoneyWithSymbol(pricer(product).price, decimals, symbol)}
      />
      {offered.groups.map((group) => (
        <OptionGroup
          key={group.id}
          group={group}
          picked={pickedOf(group, choice.picks)}
          decimals={decimals}
          onToggle={(optionId) =>
            setChoice((current) => ({ ...current, picks: togglePick(current.picks, group, optionId) }))
          }
        />
      ))}
      <Field label={NOTE}>
        <Input
          ref={note}
          flow={false}
          maxLength={LONGEST_NOTE}
          placeholder="اختياري، مثلًا: للطفل، بدون ملح"
          returnKeyType="done"
          value={choice.note ?? ''}
          onChangeText={(text) => change({ note: text })}
        />
      </Field>
    </SheetBody>
  )
}

type SizeChoiceProps = {
  /**
   * The label is the size's name on the menu, while the product's id is what becomes
   * choice.productId.
   */
  sizes: readonly { readonly label: string; readonly product: Product }[]
  value: string
  onChange: (productId: string) => void
  detailOf: (product: Product) => string
}

function SizeChoice({ sizes, value, onChange, detailOf }: SizeChoiceProps) {
  // With one size or none there is nothing to ask, and the productId from openingChoice stands:
  // the only size, or the dish itself.
  if (sizes.length < 2) return null
  // Both controls below take the same options, each with its price as the detail.
  const options = sizes.map(({ label, product }) => ({ value: product.id, label, detail: detailOf(product) }))
  if (sizes.length > MOST_SEGMENTS)
    return <Picker label="الحجم" flow={false} options={options} value={value} onChange={onChange} />
  return (
    <Field label="الحجم">
      <Segmented options={options} value={value} onChange={onChange} />
    </Field>
  )
}

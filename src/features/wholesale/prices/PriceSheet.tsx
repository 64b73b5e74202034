/*
 * Edits what one product costs on a price list, with a field for its unit and one for each pack.
 * The stored prices become texts when the fields are first drawn, and saving compares the texts
 * with that opening state to write only what was changed. An empty field shows, as its
 * placeholder, the price that a sale would take instead. Units, opening texts and current texts
 * are matched by their place, so the three must keep the same order and length.
 */
import { useState } from 'react'

import { setListPrices, setSpecialPrices } from '@/books/wholesale/prices'
import type { ProductPack } from '@/core/catalogue/packs'
import type { PriceList } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import { labelPerUnit, perUnit } from '@/core/catalogue/unitWords'
import { packsOf, paidOn } from '@/core/sales/customerPrices'
import { formatMoney, type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { withUnitPrice } from '@/core/wholesale/listPrices'
import { useCustomers } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { usePriceLists } from '@/store/views/prices'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { packLabel } from '@/ui/forms/UnitPicker'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'

type PriceSheetProps = { list: PriceList; product: Product | undefined; onClose: () => void }

/** What one product costs on the list, by the unit and by each of its packs. */
export function PriceSheet({ list, product, onClose }: PriceSheetProps) {
  // The fields are drawn only for a given product and are keyed by its id, so another product
  // starts with fresh texts and never inherits those typed for the last one.
  const written = useMoneyText()
  return (
    <ExpenseSheet
      visible={product !== undefined}
      title={product?.name ?? ''}
      description={product && `سعر البيع ${perUnit(written(product.salePrice), product)}`}
      onClose={onClose}
    >
      {product && <PriceFields key={product.id} list={list} product={product} onClose={onClose} />}
    </ExpenseSheet>
  )
}

/** The unit's own price, and then one for each pack. */
type Priced = { readonly pack?: ProductPack; readonly label: string; readonly own: MoneyAmount | undefined }

/**
 * The unit must stay first: PriceFields reads the first text as the unit's price and works out the
 * packs from it. Only the unit's entry has no `pack`, and that is how it is told apart later.
 */
function pricedUnits({ kind, name, prices, packPrices }: PriceList, product: Product): Priced[] {
  const title = kind === 'customer' ? 'أسعار خاصة' : name
  const unit = product.unit || 'حبة'
  return [
    { label: labelPerUnit(`السعر في «${title}»`, product), own: prices?.[product.id] },
    ...packsOf(product).map((pack) => ({
      pack,
      label: `سعر ${packLabel(pack, unit)}`,
      own: packPrices?.[product.id]?.[pack.unit],
    })),
  ]
}

function PriceFields({ list, product, onClose }: PriceSheetProps & { product: Product }) {
  const decimals = useSetting('decimals')
  // Taken once, when the fields are first drawn. A change that arrives from the store meanwhile
  // neither moves the fields nor replaces what is being typed.
  const [units] = useState(() => pricedUnits(list, product))
  // A price of 0 opens as an empty field, just like no price at all.
  const [opening] = useState(() =>
    units.map(({ own = 0 }) => (own > 0 ? toDecimalString(own, decimals) : '')),
  )
  const [texts, setTexts] = useState(opening)
  // Read anew at each keystroke, so the faint numbers of the packs follow the unit's price before
  // it is saved.
  const priceIfEmpty = usePriceIfEmpty(list, product, parseMoney(texts[0], decimals))
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر حفظ السعر. حاول مجددًا.'),
  )

  const save = () =>
    submit(async () => {
      // A price that was only looked at may have been changed on another phone meanwhile.
      const rows = units.flatMap(({ pack }, place) => {
        const text = texts[place]?.trim()
        // An untouched field gives no row at all. If the unit is left alone and one pack is
        // changed, only the pack is sent.
        if (text === opening[place]) return []
        // A field that was filled and is now empty does send a row, with an undefined price, and
        // so differs from one that was never touched.
        const price = text ? parseMoney(text, decimals) : undefined
        return { productId: product.id, pack: pack?.unit, price }
      })
      // Special prices are addressed by the customer, since his list may not exist before the
      // first of them. A group's prices go to the list by its id.
      if (list.kind === 'customer') await setSpecialPrices(list.customerId ?? '', rows)
      else await setListPrices(list.id, rows)
      // Reached only when the write has succeeded; otherwise the sheet stays open with the typed
      // prices and the reason.
      onClose()
    })

  // The first fallback named in the hint depends on the kind: a group falls back to its
  // percentage, a special list to the list the customer is on.
  const otherwise = list.kind === 'group' ? 'نسبة القائمة إن كانت لها نسبة' : 'سعر قائمة الزبون'
  return (
    <>
      {units.map(({ label, pack }, place) => (
        <Field key={label} label={label}>
          <NumericInput
            autoFocus={place === 0}
            placeholder={formatMoney(priceIfEmpty(pack), decimals)}
            value={texts[place]}
            onChangeText={(text) => setTexts(texts.map((old, at) => (at === place ? text : old)))}
          />
        </Field>
      ))}
      <Hint>{`الحقل الفارغ يعني ${otherwise}، وإلا سعر البيع، والرقم الباهت هو ما سيُحسب.`}</Hint>
      <RefusalNote text={error} />
      <Button busy={isBusy} onPress={save}>
        حفظ السعر
      </Button>
    </>
  )
}

/** What a sale would charge for the unit or a pack whose field is empty. A pack follows the unit's price on the list. */
function usePriceIfEmpty(list: PriceList, product: Product, unitPrice: MoneyAmount) {
  const priceLists = usePriceLists()
  const customers = useCustomers()
  const settings = { decimals: useSetting('decimals'), wholesalePrices: useSetting('wholesalePrices') }
  return (pack: ProductPack | undefined) => {
    // For a pack the typed unit price is put on the list first: a carton typed as 30 gives a can
    // of 1/24 the price 1.25. For the unit itself 0 is put there, so its placeholder shows the
    // price without one of its own and not the number being typed.
    const asTyped = withUnitPrice(list, product.id, pack ? unitPrice : 0)
    return paidOn(asTyped, product, { priceLists, customers, settings }, pack)
  }
}

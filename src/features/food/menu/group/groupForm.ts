/** A group of options as it is typed. */
import { madeOf } from '@/core/catalogue/deleteImpact'
import { type ModifierGroup, type ModifierOption, type OptionKind, optionKind } from '@/core/catalogue/menu'
import { type GroupInput, groupProblem, limitsOf, type OptionInput } from '@/core/catalogue/modifierGroup'
import { type Catalogue, type Product, productsById } from '@/core/catalogue/product'
import { yieldsOf } from '@/core/catalogue/recipes'
import type { Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty, smallerUnitOf } from '@/core/values/units'

/**
 * Price and quantity stay text while they are edited, and become numbers in optionInput. The id is
 * set once, and useGroupForm finds the option by it.
 */
export type TypedOption = {
  readonly id: RecordId
  readonly kind: OptionKind
  readonly label: string
  /** The product that is sold along, or the ingredient that is left out. It stays while the kind is changed. */
  readonly productId: RecordId
  /**
   * Blank is read as a price of 0.
   */
  readonly price: string
  /**
   * Blank stands for one: typedOption shows a stored 1 as blank, and optionInput leaves the
   * quantity out again.
   */
  readonly qty: string
  /**
   * The amount as it was opened. It goes to parseFilled beside the text, because the text may be
   * rounded: 1335 shows as 1.34 under two decimals and must still be saved as 1335.
   */
  readonly storedPrice?: MoneyAmount
}

export type GroupForm = {
  readonly name: string
  readonly isRequired: boolean
  /** "0" sets no limit. */
  readonly max: string
  readonly options: readonly TypedOption[]
}

const ONE = '1'

export function blankOption(kind: OptionKind = 'add'): TypedOption {
  return { id: newId(), kind, label: '', productId: '', price: '', qty: '' }
}

export function openGroup(group: ModifierGroup | undefined, decimals: number): GroupForm {
  if (!group) return { name: '', isRequired: false, max: ONE, options: [blankOption()] }
  const { min, max } = limitsOf(group)
  return {
    name: group.name,
    isRequired: min > 0,
    max: String(max),
    options: group.options.map((option) => typedOption(option, decimals)),
  }
}

/**
 * An option that leaves something out shows that ingredient as its product, since `omit` is taken
 * before `productId`. The kind is not read from a field but worked out from what the option holds.
 */
function typedOption(
  { id, label, price, productId, qty = 1, omit }: ModifierOption,
  decimals: number,
): TypedOption {
  return {
    id,
    kind: optionKind({ omit, productId, price }),
    label,
    productId: omit ?? productId ?? '',
    price: price ? toDecimalString(price, decimals) : '',
    qty: qty === 1 ? '' : String(roundQty(qty)),
    storedPrice: price,
  }
}

export function groupInput({ name, isRequired, max, options }: GroupForm, decimals: number): GroupInput {
  return {
    name,
    min: isRequired ? 1 : 0,
    max: parseQty(max),
    options: options.map((option) => optionInput(option, decimals)),
  }
}

/**
 * Each kind writes only its own fields, so a product that was picked before the kind became a note
 * does not reach the books. A product not yet chosen is written as undefined.
 */
function optionInput({ id, kind, label, productId, ...typed }: TypedOption, decimals: number): OptionInput {
  if (kind === 'omit') return { id, label, price: 0, omit: productId || undefined }
  const price = typed.price.trim() ? parseFilled(typed.price, decimals, typed.storedPrice) : 0
  if (kind === 'note') return { id, label, price }
  return { id, label, price, productId: productId || undefined, qty: parseQty(typed.qty) || undefined }
}

/**
 * Looks first for a labelled option that still lacks its product, because optionInput would turn
 * that into undefined and the label could no longer be named in the message. Options without a
 * label are not judged here; if no option is unfinished, groupProblem judges the whole group.
 */
export function formProblem(form: GroupForm, catalog: Catalogue, decimals: number): string | null {
  const unfinished = form.options.find(
    ({ kind, label, productId }) => kind !== 'note' && label.trim() && !productId,
  )
  if (!unfinished) return groupProblem(groupInput(form, decimals), catalog)
  const label = unfinished.label.trim()
  return unfinished.kind === 'add'
    ? `اختر الصنف الذي يُباع مع «${label}»، أو اجعلها ملاحظة.`
    : `اختر المكوّن الذي يُحذف في «${label}».`
}

/** As much as a dish takes of goods by the litre or the kilo: a whole litre of milk fits in no cup. Of others, one. */
function usualQty(id: RecordId, catalog: Rows<Product>): string {
  // Takes the first dish that madeOf gives for the product; later dishes do not count.
  const recipe = madeOf(catalog).get(id)?.[0]?.recipe
  const line = recipe?.lines.find(({ productId }) => productId === id)
  const isMeasured = smallerUnitOf(productsById(catalog).get(id)?.unit) !== undefined
  // A recipe tells the amount for all that it yields, so it is divided: 0.8 litres for 4 cups
  // gives 0.2.
  return line && isMeasured ? String(roundQty(line.qty / yieldsOf(recipe))) : ''
}

/** The product fills in what is still blank. */
export function withProduct(
  option: TypedOption,
  product: Product,
  decimals: number,
  catalog: Rows<Product>,
): TypedOption {
  const { id: productId, name, salePrice } = product
  const isAddOn = option.kind === 'add'
  // A quantity equal to the usual one of the former product counts as untouched and is replaced by
  // that of the new product. Going from milk to onion, 0.2 becomes blank, but a typed 0.1 stays.
  return {
    ...option,
    productId,
    label: option.label.trim() ? option.label : isAddOn ? name : `بدون ${name}`,
    price: isAddOn && !option.price.trim() ? toDecimalString(salePrice, decimals) : option.price,
    qty: option.qty === usualQty(option.productId, catalog) ? usualQty(productId, catalog) : option.qty,
  }
}

export function withKind(option: TypedOption, kind: OptionKind): TypedOption {
  // Leaving an ingredient out has no price, so the typed one is dropped and does not come back if
  // the kind is changed again.
  return { ...option, kind, price: kind === 'omit' ? '' : option.price }
}

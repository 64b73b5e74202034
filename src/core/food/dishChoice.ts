/** A dish as the customer chose it: whether the choice is complete, its name, its price and its invoice lines. */

import {
  groupsOf,
  type MenuEntry,
  type MenuSize,
  type ModifierGroup,
  type ModifierOption,
  menuIndex,
  type OptionKind,
  optionKind,
  sizesOf,
} from '@/core/catalogue/menu'
import { type Catalogue, productsById } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'

export type DishChoice = {
  /** The dish, whose menu entry holds the sizes and the groups. */
  readonly baseId: RecordId
  /** The chosen size, or the dish itself. */
  readonly productId: RecordId
  readonly qty: number
  readonly picks: readonly { readonly groupId: RecordId; readonly optionIds: readonly RecordId[] }[]
  /** For the kitchen. */
  readonly note?: string
}

/** A picked option as a cart or an order keeps it, whatever becomes of the menu afterwards. */
export type ChoiceOption = {
  readonly kind: OptionKind
  readonly label: string
  /** The product that is added, or the ingredient that is left out. */
  readonly productId?: RecordId
  /** Of an add-on, for one dish. Absent means 1. */
  readonly qty?: number
  readonly price?: MoneyAmount
  readonly groupId?: RecordId
  readonly optionId?: RecordId
}

export type DishLine = {
  readonly productId?: RecordId
  readonly name: string
  readonly qty: number
  readonly unitPrice: MoneyAmount
  readonly cost: MoneyAmount
  readonly options?: readonly ChoiceOption[]
}

type Menu = {
  readonly catalog: Catalogue
  readonly menu?: Rows<MenuEntry>
  readonly groups?: Rows<ModifierGroup>
}

type PickedGroup = { readonly group: ModifierGroup; readonly picked: readonly ModifierOption[] }

/** The dish's groups with what was picked of each. A pick of an option that is gone does not count. */
function pickedGroups(choice: DishChoice, { menu, groups }: Omit<Menu, 'catalog'>): PickedGroup[] {
  const picks = new Map(choice.picks.map(({ groupId, optionIds }) => [groupId, new Set(optionIds)]))
  return groupsOf(menuIndex(menu).get(choice.baseId), groups).map((group) => ({
    group,
    picked: group.options.filter((option) => picks.get(group.id)?.has(option.id)),
  }))
}

export function choiceProblem(choice: DishChoice, sources: Menu): string | null {
  const sizes = sizesOf(menuIndex(sources.menu).get(choice.baseId), sources.catalog)
  if (sizes.length > 1 && !sizes.some(({ product }) => product.id === choice.productId)) return 'اختر الحجم.'
  if (!productsById(sources.catalog).has(choice.productId)) return 'هذا الصنف غير موجود في المنيو.'
  return pickedGroups(choice, sources).map(pickProblem).find(Boolean) ?? null
}

function pickProblem({ group, picked }: PickedGroup): string | null {
  const [min, max] = [Math.floor(group.min), Math.floor(group.max)]
  if (picked.length < min) return min === 1 ? `اختر ${group.name}.` : `اختر ${min} من ${group.name}.`
  if (max > 0 && picked.length > max) {
    return max === 1 ? `اختر واحدًا فقط من ${group.name}.` : `اختر ${max} على الأكثر من ${group.name}.`
  }
  return null
}

/** In the menu's order, not that of the taps, so that equal choices are equal lists. */
export function choiceOptions(choice: DishChoice, sources: Omit<Menu, 'catalog'>): ChoiceOption[] {
  return pickedGroups(choice, sources).flatMap(({ group, picked }) =>
    picked.map((option) => keptOption(option, group.id)),
  )
}

function keptOption(option: ModifierOption, groupId: RecordId): ChoiceOption {
  const kept = { kind: optionKind(option), label: option.label.trim(), groupId, optionId: option.id }
  if (kept.kind === 'note') return kept
  if (kept.kind === 'omit') return { ...kept, productId: option.omit }

  const qty = portionsOf(option) === 1 ? undefined : option.qty
  return withoutAbsent({ ...kept, productId: option.productId, qty, price: priceOf(option) })
}

function portionsOf({ qty = 1 }: Pick<ChoiceOption, 'qty'>): number {
  return qty > 0 ? qty : 1
}

function priceOf({ price = 0 }: Pick<ChoiceOption, 'price'>): MoneyAmount {
  return price > 0 ? roundHalfUp(price) : 0
}

export function dishName({ baseId, productId }: DishChoice, { catalog, menu }: Omit<Menu, 'groups'>): string {
  const products = productsById(catalog)
  const [dish, chosen] = [products.get(baseId), products.get(productId)]
  // A size's own product was named for its size when it was made.
  if (chosen && productId !== baseId) return chosen.name
  if (!dish) return ''

  const sizes = menuIndex(menu).get(baseId)?.sizes ?? []
  return sizedName(dish.name, productId, sizes)
}

/** What the cook reads, for a dish that has a name of its own in the kitchen. */
export function cookedName(entry: MenuEntry | undefined, productId: RecordId): string | undefined {
  const name = cleanText(entry?.kitchenName)
  return name && sizedName(name, productId, entry?.sizes ?? [])
}

function sizedName(name: string, productId: RecordId, sizes: readonly MenuSize[]): string {
  const size = sizes.length > 1 && sizes.find((offered) => offered.productId === productId)
  return size ? `${name} ${size.label.trim()}`.trim() : name
}

/** Add-ons are not in the name: they get lines of their own. */
export function lineName(name: string, options: Rows<ChoiceOption>): string {
  const wishes = options?.flatMap(({ kind, label }) => (kind !== 'add' && label) || []) ?? []
  return [name, ...wishes].join('، ')
}

export function omitsOf(options: Rows<ChoiceOption>): RecordId[] {
  return [...new Set(options?.flatMap(({ kind, productId }) => (kind === 'omit' && productId) || []))]
}

export function addOnsOf(options: Rows<ChoiceOption>): ChoiceOption[] {
  return options?.filter(({ kind }) => kind === 'add') ?? []
}

function addOnQty(dishQty: number, addOn: ChoiceOption): number {
  return roundQty(dishQty * portionsOf(addOn))
}

/** The dish's own line, then one for each add-on. */
export function dishItems(dish: DishLine, costOf: (productId: RecordId) => MoneyAmount): InvoiceLine[] {
  const { productId, name, qty, unitPrice, cost, options } = dish
  const omit = omitsOf(options)
  const own = { productId, name, qty, unitPrice, costAtSale: cost, omit: omit.length > 0 ? omit : undefined }
  const addOns = addOnsOf(options).map((addOn) => ({
    productId: addOn.productId,
    name: `+ ${addOn.label}`,
    qty: addOnQty(qty, addOn),
    unitPrice: priceOf(addOn),
    costAtSale: addOn.productId ? costOf(addOn.productId) : 0,
    addOn: true,
  }))
  return [own, ...addOns].map(withoutAbsent)
}

/** What the lines of `dishItems` come to. */
export function dishAmount(
  dish: Pick<DishLine, 'qty' | 'unitPrice' | 'options'>,
  decimals: number,
): MoneyAmount {
  const addOns = sumOf(addOnsOf(dish.options), (addOn) =>
    lineTotal(priceOf(addOn), addOnQty(dish.qty, addOn), decimals),
  )
  return lineTotal(dish.unitPrice, dish.qty, decimals) + addOns
}

/** The invoice lines of a choice at the catalogue's own prices. */
export function choiceItems(choice: DishChoice, sources: Menu): InvoiceLine[] {
  const { productId, qty } = choice
  const products = productsById(sources.catalog)
  const costOf = (id: RecordId) => products.get(id)?.costPrice ?? 0
  const options = choiceOptions(choice, sources)
  const name = lineName(dishName(choice, sources), options)
  const unitPrice = products.get(productId)?.salePrice ?? 0
  return dishItems({ productId, name, qty, unitPrice, cost: costOf(productId), options }, costOf)
}

type CartDish = Pick<DishLine, 'productId' | 'options'> & { readonly note?: string }

/** True when one more of a dish only raises the quantity of a line that is already there. */
export function sameChoice(a: CartDish, b: CartDish): boolean {
  return a.productId === b.productId && wishesKey(a) === wishesKey(b)
}

function wishesKey({ options = [], note = '' }: CartDish): string {
  const wishes = options.map(({ kind, label, productId = '', qty = 1, price = 0 }) => [
    kind,
    label,
    productId,
    qty,
    price,
  ])
  return JSON.stringify([wishes, note.trim()])
}

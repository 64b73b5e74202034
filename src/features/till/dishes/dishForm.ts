/** What the dish sheet holds while the customer chooses, and the line that it puts on the bill. */
import { groupsOf, type MenuEntry, type ModifierGroup, menuIndex, sizesOf } from '@/core/catalogue/menu'
import { limitsOf } from '@/core/catalogue/modifierGroup'
import { type Product, productsById } from '@/core/catalogue/product'
import { choiceOptions, type DishChoice, dishName, lineName } from '@/core/food/dishChoice'
import { stationFor } from '@/core/food/kitchen'
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { KitchenStation } from '@/core/settings/areaSettings'
import type { CartDish } from '@/core/till/cartLines'
import type { Pricer } from '@/features/till/variants/VariantPicker'

export type MenuSources = {
  readonly catalog: Rows<Product>
  readonly menu: Rows<MenuEntry>
  readonly groups: Rows<ModifierGroup>
  readonly stations: readonly KitchenStation[]
}

type Picks = DishChoice['picks']

const NONE: readonly RecordId[] = []

/** The first size, nothing picked. A scanned code may already say how many. */
export function openingChoice(base: Product, qty: number | undefined, sources: MenuSources): DishChoice {
  const [first] = offeredBy(base, sources).sizes
  return {
    baseId: base.id,
    productId: first?.product.id ?? base.id,
    qty: Math.max(1, Math.round(qty ?? 1) || 1),
    picks: [],
  }
}

/** What the menu asks about a dish. */
export function offeredBy({ id }: Pick<Product, 'id'>, { catalog, menu, groups }: MenuSources) {
  const entry = menuIndex(menu).get(id)
  return { sizes: sizesOf(entry, catalog), groups: groupsOf(entry, groups) }
}

export function groupRule(group: ModifierGroup): string {
  const { min, max } = limitsOf(group)
  const rule = [min > 0 ? 'مطلوب' : 'اختياري']
  if (max === 1) rule.push(min > 0 ? 'اختر واحدًا' : 'واحد فقط')
  if (max > 1) rule.push(`حتى ${max}`)
  return rule.join('، ')
}

/** An option that has left the menu since it was picked counts no longer. */
export function pickedOf({ id, options }: ModifierGroup, picks: Picks): readonly RecordId[] {
  const picked = picks.find(({ groupId }) => groupId === id)?.optionIds ?? NONE
  return picked.filter((optionId) => options.some((option) => option.id === optionId))
}

/** A tap on an option. In a group of one it takes the place of the other; where the most are picked, it does nothing. */
export function togglePick(picks: Picks, group: ModifierGroup, optionId: RecordId): Picks {
  const { max } = limitsOf(group)
  const picked = pickedOf(group, picks)
  const isPicked = picked.includes(optionId)
  if (!isPicked && max > 1 && picked.length >= max) return picks

  const others = max === 1 ? NONE : picked.filter((id) => id !== optionId)
  const pick = { groupId: group.id, optionIds: isPicked ? others : [...others, optionId] }
  const isTouched = picks.some(({ groupId }) => groupId === group.id)
  return isTouched ? picks.map((old) => (old.groupId === group.id ? pick : old)) : [...picks, pick]
}

/** At today's price, as the dish's tile shows it. What is added to the dish keeps the price of the menu. */
export function dishLine(choice: DishChoice, sources: MenuSources, pricer: Pricer): CartDish {
  const { baseId, productId, qty, note } = choice
  const products = productsById(sources.catalog)
  const product = products.get(productId)
  const options = choiceOptions(choice, sources)
  const costs = options.flatMap(({ kind, productId: added }) => {
    const addOn = kind === 'add' && added ? products.get(added) : undefined
    return addOn ? [[addOn.id, addOn.costPrice] as const] : []
  })
  return withoutAbsent({
    productId,
    name: lineName(dishName(choice, sources), options),
    qty,
    unitSince: product?.unitSince,
    unitPrice: product ? pricer(product).price : 0,
    cost: product?.costPrice ?? 0,
    options: options.length > 0 ? options : undefined,
    note: cleanText(note),
    station: stationFor(product, menuIndex(sources.menu).get(baseId), sources.stations),
    baseId: productId === baseId ? undefined : baseId,
    addCosts: costs.length > 0 ? Object.fromEntries(costs) : undefined,
  })
}

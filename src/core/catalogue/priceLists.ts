/**
 * Price lists: the prices of a customer group, or the special prices of one customer.
 * Which of them a sale finally takes is told in `customerPrices`.
 */

import type { CustomerRecord } from '@/core/parties/parties'
import { byId, groupBy, NO_ROWS, perList, type Rows, rememberLast } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import { normalizeArabic } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, isPositive } from '@/core/values/numbers'
import { isResized, type PackSize, packOfCode, renamedPack } from './packs'
import type { Product } from './product'

/** Only a price above 0 is set. */
type Prices = Readonly<Record<string, MoneyAmount>>

export type PriceList = StoredRecord & {
  /** A group list holds for every customer whose group has this name. */
  readonly name: string
  readonly kind: 'group' | 'customer'
  /** On a customer list only. */
  readonly customerId?: RecordId
  /** The list's rule: what it does not price is sold at the sale price less this percent. */
  readonly pctOff?: number
  /** By product, for one base unit. Absent on a customer's list that began with the price of a pack. */
  readonly prices?: Prices
  /** By product and then by the pack's unit, for one pack. */
  readonly packPrices?: Readonly<Record<RecordId, Prices>>
  /** A retired list prices nothing and clashes with nothing. */
  readonly archived?: boolean
}

export type PriceListInput = Pick<PriceList, 'name' | 'kind' | 'customerId' | 'pctOff'> & {
  readonly id?: RecordId
}

export const WHOLESALE_GROUP = 'جملة'

const PRESETS = [
  { name: WHOLESALE_GROUP, label: 'سعر الجملة' },
  { name: 'نصف جملة', label: 'سعر نصف الجملة' },
  { name: 'تجزئة', label: 'سعر التجزئة' },
] as const

export const PRICE_LIST_PRESETS: readonly string[] = PRESETS.map(({ name }) => name)

export const PRICE_LIST_NAME_MAX = 40

const SPECIAL_NAME_MAX = 80

/**
 * The key on which names of groups, lists and routes are compared. People say "نص" for "نصف". A page of prices asks for
 * the same name with every product.
 */
export const groupKey = rememberLast((name: string | undefined) =>
  normalizeArabic(name ?? '')
    .split(' ')
    .map((word) => (word === 'نص' || word === 'النص' ? `${word}ف` : word))
    .join(' '),
)

const WHOLESALE_KEY = groupKey(WHOLESALE_GROUP)

export function isWholesaleGroup(name?: string): boolean {
  return groupKey(name) === WHOLESALE_KEY
}

export function liveLists(lists: Rows<PriceList>): PriceList[] {
  return (lists ?? []).filter(({ archived }) => !archived)
}

/** The till asks for every product on its grid, so the names are folded once. */
const indexOf = perList((lists: readonly PriceList[]) => {
  const live = liveLists(lists)
  return {
    byGroup: groupBy(live, ({ kind, name }) => (kind === 'group' ? groupKey(name) : undefined)),
    byCustomer: groupBy(live, ({ kind, customerId }) => (kind === 'customer' ? customerId : undefined)),
  }
})

function listsOfGroup(group: string | undefined, lists: Rows<PriceList>): readonly PriceList[] {
  const key = groupKey(group)
  return (key && indexOf(lists).byGroup.get(key)) || []
}

function listsOfCustomer(customerId: RecordId | undefined, lists: Rows<PriceList>): readonly PriceList[] {
  return (customerId && indexOf(lists).byCustomer.get(customerId)) || []
}

export function groupListOf(
  customer: Pick<CustomerRecord, 'group'> | null | undefined,
  lists: Rows<PriceList>,
): PriceList | null {
  return listsOfGroup(customer?.group, lists)[0] ?? null
}

export function specialListOf(customerId: RecordId | undefined, lists: Rows<PriceList>): PriceList | null {
  return listsOfCustomer(customerId, lists)[0] ?? null
}

export function customersOnList<Customer extends Pick<CustomerRecord, 'id' | 'group'>>(
  list: Pick<PriceList, 'kind' | 'name' | 'customerId'>,
  customers: Rows<Customer>,
): Customer[] {
  const key = groupKey(list.name)
  return (customers ?? []).filter(({ id, group }) =>
    list.kind === 'customer' ? id === list.customerId : groupKey(group) === key,
  )
}

/** Whoever buys by the list: anybody of its group, or its one customer, whose group prices what it does not. */
export function buyerOn(
  { kind, name, customerId }: Pick<PriceList, 'kind' | 'name' | 'customerId'>,
  customers: Rows<CustomerRecord>,
): Partial<Pick<CustomerRecord, 'id' | 'group'>> {
  if (kind === 'group') return { group: name }
  return { id: customerId, group: byId(customers).get(customerId ?? '')?.group }
}

/** What the list's prices are called on a sale. */
export function priceListLabel({ kind, name }: Pick<PriceList, 'kind' | 'name'>): string {
  if (kind === 'customer') return 'أسعار خاصة'
  const key = groupKey(name)
  return PRESETS.find((preset) => groupKey(preset.name) === key)?.label ?? `قائمة «${name}»`
}

export function specialListName(customerName: string): string {
  return `أسعار خاصة: ${customerName.slice(0, SPECIAL_NAME_MAX)}`
}

/** A customer's list follows his name as it is today. */
export function priceListTitle(
  list: Pick<PriceList, 'kind' | 'name' | 'customerId'>,
  customers: Rows<Pick<CustomerRecord, 'id' | 'name'>>,
): string {
  const owner = list.kind === 'customer' && list.customerId ? byId(customers).get(list.customerId) : undefined
  return owner ? specialListName(owner.name) : list.name
}

/**
 * What an edit of its packs changes on the lists. A pack that is only called something else keeps its price, and one that holds more or
 * less has none, unless `packsNow` tells that it always did. What is named without a price goes.
 */
export function pricesOfEditedPacks(
  lists: Rows<PriceList>,
  before: Pick<Product, 'id' | 'packs'>,
  { packs = NO_ROWS }: Pick<Product, 'packs'>,
  packsNow?: readonly PackSize[],
): readonly { readonly id: RecordId; readonly packPrices: object }[] {
  const inTruth = (before.packs ?? NO_ROWS).map(({ unit, per }) => ({
    unit,
    per: packOfCode(packsNow, { unit })?.per ?? per,
  }))
  const edited = inTruth.flatMap((pack) => {
    const now = renamedPack(pack, inTruth, packs)
    // A can is the same, however many of them a carton holds.
    const isOther = pack.per > 1 && isResized(pack, packs)
    return now || isOther ? [{ from: pack.unit, to: now?.unit }] : []
  })
  return (lists ?? []).flatMap(({ id, packPrices }) => {
    const own = packPrices?.[before.id] ?? {}
    const priced = edited.filter(({ from }) => isPositive(own[from]))
    if (priced.length === 0) return []
    const changes = Object.fromEntries([
      ...priced.map(({ from }) => [from, undefined]),
      ...priced.flatMap(({ from, to }) => (to ? [[to, own[from]]] : [])),
    ])
    const isLeft = Object.values({ ...own, ...changes }).some(isPositive)
    return [{ id, packPrices: { [before.id]: isLeft ? changes : undefined } }]
  })
}

/** How many products have a price of their own on the list, by the unit or by a pack. */
export function pricedCount({
  prices = {},
  packPrices = {},
}: Pick<PriceList, 'prices' | 'packPrices'>): number {
  const byUnit = Object.entries(prices).filter(([, price]) => isPositive(price))
  const byPack = Object.entries(packPrices).filter(([, packs]) => Object.values(packs).some(isPositive))
  return new Set([...byUnit, ...byPack].map(([productId]) => productId)).size
}

export function priceListProblem(input: PriceListInput, lists: Rows<PriceList>): string | null {
  const problem =
    input.kind === 'customer' ? customerListProblem(input, lists) : groupListProblem(input, lists)
  if (problem) return problem

  const pctOff = input.pctOff ?? 0
  return isFiniteNumber(pctOff) && pctOff >= 0 && pctOff < 100
    ? null
    : 'النسبة يجب أن تكون من 0 إلى أقل من 100.'
}

function customerListProblem({ id, customerId }: PriceListInput, lists: Rows<PriceList>): string | null {
  if (!customerId) return 'اختر الزبون الذي تخصّه هذه الأسعار.'
  const hasAnother = listsOfCustomer(customerId, lists).some((list) => list.id !== id)
  return hasAnother ? 'لهذا الزبون أسعار خاصة من قبل. أضف الصنف إليها.' : null
}

function groupListProblem(input: PriceListInput, lists: Rows<PriceList>): string | null {
  const name = cleanText(input.name)
  if (!name) return 'اكتب اسم القائمة، مثل «جملة».'
  if (name.length > PRICE_LIST_NAME_MAX) return 'اسم القائمة طويل. اختصره.'
  const namesake = listsOfGroup(name, lists).find((list) => list.id !== input.id)
  return namesake ? `توجد قائمة باسم «${namesake.name}».` : null
}

/** The weeks behind a food business: who came to eat, day by day, and what he took. */
import type { OrderChannel } from '@/core/food/kitchen'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { daysBetween, weekdayOf } from '@/core/values/days'
import { rng } from '@/features/demo/toolbox/amounts'
import type { FoodKit } from './foodKit'
import type { DishPick, SaleSpec } from './service'

/** Costs and prices are in dinars. */
export type Dish = {
  readonly id: RecordId
  readonly name: string
  readonly price: number
  readonly categoryId: RecordId
  /** How much of each product goes into one. */
  readonly uses: Readonly<Record<RecordId, number>>
  readonly extra?: number
  /** How often it is asked for, beside the others. */
  readonly asked: number
}

type Guests = {
  readonly from: number
  readonly seed: number
  /** On a quiet day. */
  readonly ticketsADay: number
  readonly opens: number
  readonly closes: number
  /** Each as often as it is asked for. */
  readonly asked: readonly RecordId[]
  readonly channels: readonly OrderChannel[]
  /** How the delivery app pays for the orders that it brings. */
  readonly appMethod?: string
  /** Today's came until so many minutes ago. */
  readonly until: number
}

type AccountSale = {
  readonly n: number
  readonly hour: number
  readonly customerId: RecordId
  readonly picks: readonly DishPick[]
  readonly notes?: string
}

/** Sunday first: Thursday evening and Friday are the busy ones. */
const RUSH = [1, 0.9, 0.95, 1, 1.35, 1.5, 1.15]

/** What was paid by card longer ago has reached the bank. */
const CARD_DAYS = 3

/** Since when the delivery app brings orders: it has not paid for any of them yet. */
const APP_DAYS = 12

export function addDishes(kit: FoodKit, dishes: readonly Dish[]): void {
  for (const { id, name, price, categoryId, uses, extra, asked } of dishes) {
    kit.dish(id, name, price, categoryId, Object.entries(uses), { extra, usage: asked * 20 })
  }
  kit.costDishes()
}

export function oftenAsked(dishes: readonly Dish[]): RecordId[] {
  return dishes.flatMap(({ id, asked }) => Array.from({ length: asked }, () => id))
}

export function guestsOf(kit: FoodKit, guests: Guests): SaleSpec[] {
  const { from, seed, ticketsADay, opens, closes, asked, channels, appMethod, until } = guests
  const draw = rng(seed)
  const oneOf = <Choice>(choices: readonly Choice[]) => choices[Math.floor(draw() * choices.length)] as Choice

  function basket(): DishPick[] {
    const ids = new Set(Array.from({ length: 1 + Math.floor(draw() * 3) }, () => oneOf(asked)))
    return [...ids].map((id) => [id, draw() < 0.75 ? 1 : 2])
  }

  function channelOn(n: number): OrderChannel {
    const channel = oneOf(channels)
    return channel === 'app' && n < -APP_DAYS ? 'takeaway' : channel
  }

  function methodOn(n: number, channel: OrderChannel): string {
    const chance = draw()
    if (channel === 'app' && appMethod) return appMethod
    if (chance < 0.5) return 'cash'
    return n >= -CARD_DAYS && chance > 0.8 ? 'card' : 'bank'
  }

  function guestsOn(n: number): SaleSpec[] {
    const tickets = Math.round(ticketsADay * (RUSH[weekdayOf(kit.day(n))] ?? 1))
    return Array.from({ length: tickets }, (_, place) => {
      const minute = Math.floor(((place + draw()) / tickets) * (closes - opens) * 60)
      const [when, picks, channel] = [kit.at(n, opens, minute), basket(), channelOn(n)]
      return { n, when, picks, channel, method: methodOn(n, channel) }
    })
  }

  const days = Array.from({ length: 1 - from }, (_, place) => from + place)
  return days.flatMap(guestsOn).filter(({ when }) => when < kit.ago(until))
}

export function onAccount(kit: FoodKit, sales: readonly AccountSale[]): SaleSpec[] {
  return sales.map(({ hour, ...sale }) => ({ ...sale, when: kit.at(sale.n, hour), method: null }))
}

/** In the order of time, as their numbers rise. */
export function sellAll(kit: FoodKit, sales: readonly SaleSpec[]): void {
  for (const sale of [...sales].sort((a, b) => compareText(a.when, b.when))) kit.sale(sale)
}

/** The orders of this moment go on from the number of today's last guest. */
export function ordersToday({ invoices, today }: FoodKit): number {
  return invoices.filter(({ date }) => date === today).length
}

/** Whoever buys on account has paid on the day on which it fell due. */
export function collectWhatWasDue(kit: FoodKit): void {
  for (const { id, total, dueDate = kit.today } of kit.invoices) {
    const n = daysBetween(kit.today, dueDate)
    if (n < 0) kit.collect(`rc-${id}`, id, n, total, 'bank')
  }
}

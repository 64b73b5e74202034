/** How a food business fills its shelves: once a week from each supplier. */
import type { Purchase } from '@/core/purchases/purchase'
import { addTo } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { daysBetween } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { d } from '@/features/demo/toolbox/amounts'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import type { FoodKit } from './foodKit'

export type Ingredient = {
  readonly id: RecordId
  readonly name: string
  readonly unit: string
  /** In dinars. */
  readonly cost: number
  readonly supplierId: RecordId
  /** It comes in bags, boxes or crates of so many. */
  readonly step: number
  readonly lowAt?: number
  /** Too little of it was bought this week. */
  readonly runsOut?: true
}

/** How a supplier is paid: with the bill, or in cash at his next visit for what he brought before. */
type Paid = 'bank' | 'later'

/** So much more than last week's use is bought for the week that is not over yet. */
const SPARE = 1.5

/** The till is closed then: the money comes out of the safe. */
const BEFORE_OPENING = 6

export function addIngredients(kit: FoodKit, ingredients: readonly Ingredient[]): void {
  for (const { id, name, unit, cost, supplierId, lowAt } of ingredients) {
    kit.ingredient(id, name, unit, cost, { supplierId, lowStockAt: lowAt })
  }
}

/** Told when all is sold: what was used in a week was bought before it, so that no shelf was ever empty. */
export function buyForWeeks(
  kit: FoodKit,
  from: number,
  ingredients: readonly Ingredient[],
  paidBy: Readonly<Record<RecordId, Paid>>,
): void {
  const quantities = weeklyQuantities(kit, from)
  const weeks = Array.from({ length: Math.floor(-from / 7) + 1 }, (_, week) => week)

  Object.entries(paidBy).forEach(([supplierId, paid], place) => {
    const goods = ingredients.filter((ingredient) => ingredient.supplierId === supplierId)
    const bought = goods.map((ingredient) => quantities(ingredient, weeks.length))
    let owed: Purchase | undefined
    for (const week of weeks) {
      // Each supplier has a day of his own, before the week begins.
      const n = from + 7 * week - 1 - place
      if (owed) payBill(kit, owed, n)
      const lines = goods
        .map(({ id, cost }, at) => [id, bought[at]?.[week] ?? 0, cost] as const)
        .filter(([, qty]) => qty > 0)
      const total = sumOf(lines, ([, qty, cost]) => qty * cost)
      const bill = [`pu-${supplierId}-${week + 1}`, n, supplierId, lines] as const
      if (paid === 'later') owed = kit.purchase(...bill, 0)
      else if (lines.length > 0) kit.purchase(...bill, total)
    }
  })
}

type ChequeSpec = {
  readonly number: string
  readonly bank: string
  readonly dinars: number
  /** The days on which it was written and on which it falls due, counted from today. */
  readonly n: number
  readonly due: number
}

/** The business's own cheque, which its supplier holds until its day. */
export function chequeTo(
  kit: FoodKit,
  supplierId: RecordId,
  { dinars, n, due, ...cheque }: ChequeSpec,
): void {
  kit.cheques.push({
    id: `ch-${kit.cheques.length + 1}`,
    kind: 'issued',
    ...cheque,
    amount: d(dinars),
    date: kit.day(n),
    dueDate: kit.day(due),
    partyType: 'supplier',
    partyId: supplierId,
    partyName: rowIn(kit.suppliers, supplierId).name,
    status: 'pending',
    createdAt: kit.at(n, 11),
    ...kit.by,
  })
}

function payBill(kit: FoodKit, { id, supplierId, total }: Purchase, n: number): void {
  const payout = { id: `xp-${id}`, supplierId, amount: total, method: 'cash', note: 'دفعة على الحساب' }
  if (total > 0) kit.spend({ ...payout, n, hour: BEFORE_OPENING })
}

/** What is bought of an ingredient for each of so many weeks. */
function weeklyQuantities({ stockMoves, day }: FoodKit, from: number) {
  const used = new Map<string, number>()
  for (const { productId, qty, date } of stockMoves) {
    if (qty < 0) addTo(used, `${productId} ${Math.floor(daysBetween(day(from), date) / 7)}`, -qty)
  }

  return ({ id, step, lowAt = 0, runsOut }: Ingredient, weeks: number): number[] => {
    const usedIn = (week: number) => used.get(`${id} ${week}`) ?? 0
    let left = 0
    return Array.from({ length: weeks }, (_, week) => {
      const isNow = week === weeks - 1
      const needed = isNow && !runsOut ? Math.max(usedIn(week), usedIn(week - 1)) * SPARE : usedIn(week)
      const missing = Math.max(0, needed - left)
      const qty =
        isNow && runsOut ? Math.ceil(Math.max(0, missing + lowAt / 3)) : Math.ceil(missing / step) * step
      left += qty - usedIn(week)
      return qty
    })
  }
}

/** What the demo distributor buys: each round covers what is sold until the next. */
import type { Product } from '@/core/catalogue/product'
import type { Expense } from '@/core/expenses/expense'
import type { Purchase } from '@/core/purchases/purchase'
import { addTo, groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { d } from '@/features/demo/toolbox/amounts'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { ACCOUNTS, at } from '@/features/demo/toolbox/stamps'
import type { PlannedSale } from './selling'
import type { WholesaleBook } from './wholesaleBook'

/**
 * The first round falls two days before the oldest planned sale, at offset -55. Keep them oldest
 * first: the place in the list numbers the bill ids and puts the reserve into the first round.
 */
const ROUNDS = [-57, -43, -29, -15] as const

/** The part of a bill that is paid with it, and the days until the rest is. */
const PAID_AT_ONCE = 0.3
const PAYS_AFTER = 20

/** Of the level at which a product runs low: these two have already passed it. */
const RESERVE: Readonly<Record<RecordId, number>> = { 'p-oil': 0.6, 'p-juice': 0.4 }
const USUAL_RESERVE = 1.3

type Bought = { readonly purchases: readonly Purchase[]; readonly payouts: readonly Expense[] }

/**
 * Reads only the plan, so the extra orders that playPlan adds do not change what is bought.
 */
export function buyGoods(
  book: WholesaleBook,
  products: readonly Product[],
  plan: readonly PlannedSale[],
  day: DayFrom,
): Bought {
  const purchases: Purchase[] = []
  const payouts: Expense[] = []
  ROUNDS.forEach((round, place) => {
    // The last round has no successor, so its end is 1, which keeps the sales of today, at offset
    // 0, inside it.
    const next = ROUNDS[place + 1] ?? 1
    const needs = needsOf(
      products,
      plan.filter(({ offset }) => offset >= round && offset < next),
    )
    if (place === 0) addReserve(needs, products)
    const bySupplier = groupBy(needs, ([productId]) => rowIn(products, productId).supplierId)
    for (const [supplierId, lines] of bySupplier) {
      const worth = lines.reduce((sum, [id, qty]) => sum + (qty * rowIn(products, id).costPrice) / 1000, 0)
      // In dinars, rounded down to a multiple of 50: goods worth 1,234 give 370.2, so 350 is paid
      // with the bill.
      const paid = Math.floor((worth * PAID_AT_ONCE) / 50) * 50
      const id = `pu-${supplierId.slice(2)}-${place + 1}`
      const purchase = book.purchase(
        id,
        day(round),
        supplierId,
        lines,
        paid,
        'bank',
        String(4100 + purchases.length * 7),
      )
      purchases.push({ ...purchase, serial: purchases.length + 1 })
      const later = round + PAYS_AFTER
      // For the last round -15 + 20 is 5, a day still to come, so the rest of its bills stays
      // owed.
      if (later >= 0) continue
      payouts.push({
        id: `xp-${id.slice(3)}`,
        date: day(later),
        amount: purchase.total - d(paid),
        method: 'bank',
        supplierId,
        note: 'دفعة على الحساب',
        payoutNumber: payouts.length + 1,
        createdAt: at(day(later), 12),
        ...ACCOUNTS,
      })
    }
  })
  return { purchases, payouts }
}

/** In base units. */
function needsOf(products: readonly Product[], sales: readonly PlannedSale[]): Map<RecordId, number> {
  const needs = new Map<RecordId, number>()
  for (const [productId, packs] of sales.flatMap(({ lines }) => lines)) {
    // Sales count packs: 10 cartons of p-paste are 240 tins. Without packs, as for p-sugar, the
    // number stands as it is.
    addTo(needs, productId, packs * (rowIn(products, productId).packs?.[0]?.per ?? 1))
  }
  return needs
}

function addReserve(needs: Map<RecordId, number>, products: readonly Product[]): void {
  for (const { id, lowStockAt = 0, packs } of products) {
    const per = packs?.[0]?.per ?? 1
    // Rounded up to whole packs: for p-tuna 240 × 1.3 is 312, or 6.5 cartons, so 7 are bought, 336
    // tins.
    addTo(needs, id, Math.ceil((lowStockAt * (RESERVE[id] ?? USUAL_RESERVE)) / per) * per)
  }
}

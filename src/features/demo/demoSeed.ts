/** What a demo business starts with: whole records, as the database would hand them over. */
import type { Books } from '@/core/books'
import type { CounterOrder } from '@/core/food/order'
import type { BusinessSettings } from '@/core/settings/settings'

/** A collection that is left out is empty. */
export type DemoSeed = Books & { readonly settings: BusinessSettings }

/** Those who cook and serve have open orders, too. */
export type FoodSeed = { readonly ledger: DemoSeed; readonly orders: readonly CounterOrder[] }

/** A year of a busy café, with which the app is measured, and how much it holds. */
export type LoadYear = FoodSeed & {
  readonly counts: {
    readonly invoices: number
    readonly payments: number
    readonly stockMoves: number
    readonly days: number
  }
}

/** Writes the books of one type of business over those that every demo starts from. */
export type DemoKit<Seed = DemoSeed> = (base: DemoSeed) => Seed

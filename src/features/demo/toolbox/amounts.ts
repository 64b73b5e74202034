/** The small tools with which a demo's script is written. */
import { imeiChecks } from '@/core/stock/serials'
import { addMonths, type IsoDay, isoDay, monthEnd as lastOfMonth, startOfMonth } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

/** Dinars, as the books write them. */
export function d(dinars: number): MoneyAmount {
  return Math.round(dinars * 1000)
}

/** Mulberry32: numbers from 0 up to 1, always the same ones for a seed. */
export function rng(seed: number): () => number {
  let state = seed >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** The last day of the month that is `n` months away from this one. */
export function monthEnd(n: number, today: IsoDay = isoDay()): IsoDay {
  return lastOfMonth(addMonths(startOfMonth(today), n))
}

/** The phone's number with its check digit behind the 14 given. */
export function imei(body: string): string {
  return Array.from('0123456789', (digit) => body + digit).find(imeiChecks) ?? body
}

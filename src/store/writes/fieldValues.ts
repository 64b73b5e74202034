/** Instructions that stand in a write in place of a value. */
import { roundTo } from '@/core/values/numbers'
import { exactQty, type Quantity } from '@/core/values/units'
import { arrayRemove, arrayUnion, deleteField, increment } from '@/platform/database/database'
import type { FieldValue } from '@/platform/database/types'
import { isDemo } from '@/store/demo/demoMode'
import { DEMO_DELETE, DemoIncrement } from '@/store/demo/demoOp'

/** Adds to a field, so that what several phones add is all counted. */
export function incrementBy(amount: number): FieldValue {
  return add(roundTo(amount, 3))
}

/**
 * Adds to a product's stock, as finely as its move says. Rounded at every sale of a dish, the fractions of a gram would
 * add up to a difference between the stock and its moves.
 */
export function addToStock(qty: Quantity): FieldValue {
  return add(exactQty(qty))
}

function add(amount: number): FieldValue {
  return isDemo() ? new DemoIncrement(amount) : increment(amount)
}

export function fieldDelete(): FieldValue {
  return isDemo() ? DEMO_DELETE : deleteField()
}

/** Adds what a list lacks, and leaves standing what other phones add to it meanwhile. */
export function addToList(...items: readonly (object | string)[]): FieldValue {
  return arrayUnion(...items)
}

/** Takes out the items that are equal to these. */
export function takeFromList(...items: readonly (object | string)[]): FieldValue {
  return arrayRemove(...items)
}

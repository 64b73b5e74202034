/** Instructions that stand in a write in place of a value. */
import { roundTo } from '@/core/values/numbers'
import { deleteField, increment } from '@/platform/database/database'
import type { FieldValue } from '@/platform/database/types'
import { isDemo } from '@/store/demo/demoMode'
import { DEMO_DELETE, DemoIncrement } from '@/store/demo/demoOp'

/** Adds to a field, so that what several phones add is all counted. Stock is kept to three decimals. */
export function incrementBy(amount: number): FieldValue {
  const by = roundTo(amount, 3)
  return isDemo() ? new DemoIncrement(by) : increment(by)
}

export function fieldDelete(): FieldValue {
  return isDemo() ? DEMO_DELETE : deleteField()
}

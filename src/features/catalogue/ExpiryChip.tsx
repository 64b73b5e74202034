/*
 * Shows how near a product is to its expiry as a chip: expiryState weighs the date against the
 * current day, and the answer picks the red chip, the warning or nothing.
 */
import type { Product } from '@/core/catalogue/product'
import { expiryState } from '@/core/stock/expiry'
import { counted, NOUNS } from '@/core/values/counted'
import { useCurrentDay } from '@/store/views/currentDay'
import { Chip } from '@/ui/controls/Chip'

type ExpiryChipProps = {
  product: Pick<Product, 'expiresAt'>
  /** So many days ahead it begins to warn. */
  warnDays?: number
}

export function ExpiryChip({ product, warnDays }: ExpiryChipProps) {
  const state = expiryState(product, useCurrentDay(), warnDays)
  if (!state) return null
  if (state.tone === 'debt') return <Chip tone="debt">منتهي الصلاحية</Chip>
  // The last day still only warns, and is worded apart from the count.
  return (
    <Chip tone="warn">
      {state.daysLeft === 0 ? 'ينتهي اليوم' : `ينتهي بعد ${counted(state.daysLeft, NOUNS.day)}`}
    </Chip>
  )
}

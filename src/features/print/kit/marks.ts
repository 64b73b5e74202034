/** How high a stamp or a signature is printed. Lengths are millimetres. */
import type { Paper } from '@/core/settings/documentDesign'
import { type StampPlacement, stampScaleOf } from '@/core/settings/stamp'
import { clamp, roundTo } from '@/core/values/numbers'
import { isRoll } from '@/features/print/page/paper'

/**
 * The ceiling that markMm holds a scaled mark to, whatever scale is set.
 */
export const MARK_MAX_MM: Readonly<Record<Paper, number>> = {
  a4: 40,
  'a4-landscape': 40,
  a5: 26,
  'a5-landscape': 30,
  '80mm': 28,
  '58mm': 22,
}

export const MARK_MIN_MM = 8

/** At its normal size. */
export function markBaseMm(paper: Paper, placement: StampPlacement): number {
  if (placement === 'beside-total') return isRoll(paper) ? 12 : 18
  if (isRoll(paper)) return 14
  return paper === 'a5' ? 12 : 20
}

export function markMm(base: number, scale: number | undefined, paper: Paper): number {
  // The floor is 8 mm, or 70% of a base too small for that: a base of 10 may shrink to 7. On a5, a
  // base of 18 scaled by 1.5 would be 27 and is held to 26.
  const least = Math.min(MARK_MIN_MM, base * 0.7)
  const height = clamp(base * stampScaleOf(scale), least, MARK_MAX_MM[paper])
  return roundTo(height, 2)
}

/** What a seller may not do above the business's limits without a manager's consent. */
import type { BusinessSettings } from '@/core/settings/settings'
import { isApprover, type ShopRole } from '@/core/team/membership'
import { type MoneyAmount, SCALE } from '@/core/values/money'

export type ApprovalKind = 'void' | 'refund' | 'discount' | 'price' | 'shortfall' | 'drawer'

export const APPROVAL_LABEL: { readonly [Kind in ApprovalKind]: string } = {
  void: 'إلغاء بيع',
  refund: 'ردّ مال',
  discount: 'خصم كبير',
  price: 'تخفيض سعر',
  shortfall: 'عجز في الدرج',
  drawer: 'فتح الدرج',
}

/** A limit that is not above zero is switched off. */
export type ApprovalLimits = {
  readonly voidOver: MoneyAmount
  readonly shortfallOver: MoneyAmount
  readonly discountPct: number
  readonly priceCutPct: number
}

export type ApprovalFigures = { readonly amount?: MoneyAmount; readonly pct?: number }

type Situation = {
  readonly limits: ApprovalLimits
  readonly role: ShopRole
  /** The limits hold only once somebody has a PIN to approve with. */
  readonly anyPin: boolean
}

export function approvalLimits({ pos }: Pick<BusinessSettings, 'pos'>): ApprovalLimits {
  return {
    voidOver: pos?.voidApprovalOver ?? 100 * SCALE,
    shortfallOver: pos?.shortfallApprovalOver ?? 20 * SCALE,
    discountPct: pos?.discountApprovalPct ?? 10,
    priceCutPct: pos?.priceCutApprovalPct ?? 10,
  }
}

const exceeds = (figure: number, limit: number) => limit > 0 && figure > limit

export function needsApproval(
  kind: ApprovalKind,
  { amount = 0, pct = 0 }: ApprovalFigures,
  { limits, role, anyPin }: Situation,
): boolean {
  if (!anyPin || isApprover(role)) return false
  switch (kind) {
    case 'void':
    case 'refund':
      return exceeds(amount, limits.voidOver)
    case 'shortfall':
      return exceeds(amount, limits.shortfallOver)
    case 'discount':
      return exceeds(pct, limits.discountPct)
    case 'price':
      return exceeds(pct, limits.priceCutPct)
    case 'drawer':
      return true
  }
}

/** How far a price lies below the full one, in percent with one decimal. A higher price is no cut. */
export function cutPct(full: number, now: number): number {
  return full > 0 && now < full ? Math.round(((full - now) / full) * 1000) / 10 : 0
}

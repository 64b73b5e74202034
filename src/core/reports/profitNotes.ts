/** What a profit figure must say about the sales whose cost is not known. */
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { percent } from '@/core/values/percent'
import type { CostCoverage } from './costCoverage'

type MoneyText = (amount: MoneyAmount) => string

/** Below this share of the sales, typed lines are not worth a note. */
const TYPED_SHARE_NOTED = 0.05

const revenueOf = ({ costed, typed, missing }: CostCoverage) => costed + typed + missing

/** Never rounds a part to nothing, nor to the whole. */
export function sharePercent(share: number): string {
  if (share >= 1) return '100٪'
  return roundHalfUp(share * 100) > 99 ? 'أكثر من 99٪' : percent(share)
}

export function isEstimate(coverage: CostCoverage): boolean {
  return coverage.missing > 0
}

/** For a profit that leaves the uncosted sales out. */
export function coverageNote(coverage: CostCoverage, money: MoneyText): string | undefined {
  if (!isEstimate(coverage)) return undefined
  const { share, missing } = coverage
  return share <= 0
    ? `لا تكلفة مسجّلة لأي صنف بيع في هذه الفترة (${money(missing)})، فلا يمكن حساب الربح بعد. أضف تكلفة الأصناف ليظهر.`
    : `الربح تقديري، محسوب على ${sharePercent(share)} من المبيعات. ${sharePercent(1 - share)} منها (${money(missing)}) أصناف بلا تكلفة مسجّلة، فلم تدخل في الربح.`
}

/** For the journal's profit, which counts the uncosted sales in full. */
export function bookedNote(coverage: CostCoverage, money: MoneyText): string | undefined {
  if (!isEstimate(coverage)) return undefined
  return `${sharePercent(1 - coverage.share)} من المبيعات (${money(coverage.missing)}) أصناف بلا تكلفة مسجّلة، حُسبت هنا ربحًا كاملًا، فمجمل الربح أعلى من حقيقته.`
}

export function typedNote(coverage: CostCoverage, money: MoneyText): string | undefined {
  const typed = coverage.typed - coverage.flat
  const revenue = revenueOf(coverage)
  if (revenue <= 0 || typed / revenue < TYPED_SHARE_NOTED) return undefined
  return `${sharePercent(typed / revenue)} من المبيعات (${money(typed)}) أسطر مكتوبة باليد بلا صنف، حُسبت في الربح بلا تكلفة.`
}

export function flatNote(coverage: CostCoverage, money: MoneyText): string | undefined {
  const { flat } = coverage
  const revenue = revenueOf(coverage)
  if (flat <= 0 || revenue <= 0) return undefined
  return `${sharePercent(flat / revenue)} من المبيعات (${money(flat)}) مبيعات قديمة أُدخلت فواتير بلا تكلفة، فحُسبت كلها ربحًا. صحّحها لتصبح مبيعات مرحّلة تظهر في المقارنة فقط.`
}

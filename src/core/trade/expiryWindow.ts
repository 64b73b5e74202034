import type { BusinessSettings } from '@/core/settings/settings'
import { DEFAULT_EXPIRY_WARN_DAYS } from '@/core/stock/expiry'
import { isFiniteNumber } from '@/core/values/numbers'
import { hasModule } from './modules'

export type ExpirySettings = Pick<BusinessSettings, 'businessType' | 'modules' | 'expiryWarnDays'>

/** How many days before its expiry a product is first warned of: never, where the business keeps no such days. */
export function expiryWindowOf(settings: ExpirySettings): number {
  if (!hasModule(settings, 'batches')) return -Infinity
  const { expiryWarnDays: days } = settings
  return isFiniteNumber(days) && days >= 0 ? days : DEFAULT_EXPIRY_WARN_DAYS
}

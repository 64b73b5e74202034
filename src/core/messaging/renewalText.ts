/** What a member is told when his subscription is to be renewed. */
import type { MemberSubView } from '@/core/memberships/subscriptionState'
import type { BusinessSettings } from '@/core/settings/settings'
import { formatDay } from '@/core/values/days'

export function buildRenewalText(
  { sub, state, endOn }: MemberSubView,
  customerName: string,
  { merchantName }: Pick<BusinessSettings, 'merchantName'>,
): string {
  // Brings its own leading space, so that without a merchant's name the sentence closes up with no
  // double space.
  const at = merchantName ? ` لدى ${merchantName}` : ''
  // All five texts are built before `state` picks one, so `endOn` is formatted even for a frozen
  // or used-up subscription, whose text shows no date.
  const standing = {
    active: `ينتهي في ${formatDay(endOn)}`,
    upcoming: `ينتهي في ${formatDay(endOn)}`,
    frozen: 'موقوف مؤقتًا',
    used: 'انتهت زياراته',
    expired: `انتهى في ${formatDay(endOn)}`,
  }[state]
  return `السلام عليكم ${customerName}، اشتراككم «${sub.planName}»${at} ${standing}. يسعدنا أن نجدده لكم متى شئتم. شكرًا لكم.`
}

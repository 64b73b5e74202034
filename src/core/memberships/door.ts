/** Who is meant at the door, and who walks in without a further question. */
import type { RecordId } from '@/core/records/record'
import type { MemberMatch } from './memberList'
import { isLive, type MemberSubView } from './subscriptionState'

type Meant = {
  /** The one who was chosen among several. */
  readonly picked?: RecordId
  /** The one whose card bears what was typed: its digits may be part of many phone numbers as well. */
  readonly cardHolder?: RecordId
}

export function memberMeant(
  found: readonly MemberMatch[],
  { picked, cardHolder }: Meant,
): RecordId | undefined {
  const [only, another] = found
  return picked ?? cardHolder ?? (another ? undefined : only?.customer.id)
}

/** His visit is recorded at once, by Enter or by the card that he shows. */
export function walksIn(
  view: MemberSubView | undefined,
  { cameToday, maySell }: { readonly cameToday: boolean; readonly maySell: boolean },
): boolean {
  return maySell && !cameToday && view !== undefined && isLive(view)
}

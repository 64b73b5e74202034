/*
 * Looks a term up in the store by its id and refuses if there is none, so callers need no check.
 */
import type { MemberSubscription } from '@/core/memberships/memberships'
import type { RecordId } from '@/core/records/record'
import { LedgerRefusal } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'

export function storedTerm(id: RecordId): MemberSubscription {
  const term = storedRow('memberSubs', id)
  if (!term) throw new LedgerRefusal('هذا الاشتراك غير موجود.')
  return term
}

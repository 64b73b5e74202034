/** The visits of members, one a day. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { checkInId } from '@/core/memberships/memberships'
import { currentSub, isLive, type MemberSubView, type SubState } from '@/core/memberships/subscriptionState'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { refuseWhileMembersLoad } from './arrival'

export type Visit = {
  readonly customerId: RecordId
  readonly date?: IsoDay
  /** Lets him in although no term of his is active. */
  readonly outside?: boolean
}

const UNKNOWN_MEMBER = 'هذا المشترك غير موجود.'

/**
 * Keyed by each state except active, so a state added to SubState does not compile until it has
 * words here.
 */
const WHY_NOT: Readonly<Record<Exclude<SubState, 'active'>, string>> = {
  frozen: 'موقوف مؤقتًا',
  upcoming: 'لم يبدأ بعد',
  used: 'انتهت زياراته',
  expired: 'انتهى',
}

const termOn = (customerId: RecordId, date: IsoDay) => currentSub(customerId, date, getData())

/**
 * The member and the date are checked first. `outside` waives only the question about his term, so
 * it lets in neither a stranger nor a visit dated after today.
 */
export function checkInProblem({ customerId, date = isoDay(), outside }: Visit): string | null {
  if (!storedRow('customers', customerId)) return UNKNOWN_MEMBER
  if (date > isoDay()) return 'لا يمكن تسجيل حضور بتاريخ بعد اليوم.'
  return outside ? null : termProblem(termOn(customerId, date))
}

function termProblem(view: MemberSubView | null): string | null {
  if (!view) return 'لا يوجد اشتراك لهذا المشترك.'
  return view.state === 'active' ? null : `اشتراكه ${WHY_NOT[view.state]}.`
}

/** `created` is false where his visit of that day is recorded already. */
export function checkIn(visit: Visit): Promise<{ readonly id: RecordId; readonly created: boolean }> {
  return inTurn(async () => {
    requireUid()
    const { customerId, date = isoDay() } = visit
    const id = checkInId(date, customerId)
    // The id is made of the day and the member, so a second press finds the first visit. It is
    // answered before the checks below, even if his term has been paused or has run out since.
    if (storedRow('checkIns', id)) return { id, created: false }
    refuseWhileMembersLoad()
    refuseIf(checkInProblem(visit))
    const member = storedRow('customers', customerId)
    if (!member) throw new LedgerRefusal(UNKNOWN_MEMBER)

    const view = termOn(customerId, date)
    // The term decides here, not the flag: a visit sent with `outside` still counts against a live
    // term. It is stored as outside only when no live term is found for that day.
    const counted = view && isLive(view) ? { subId: view.sub.id } : { outside: true }
    const record = { id, date, customerId, customerName: member.name, ...counted, createdAt: isoTime() }
    await together((writes) => batchPut(writes, 'checkIns', withoutAbsent(record)))
    return { id, created: true }
  })
}

/**
 * Once the row is gone its id is free again, so the same member can be checked in anew for that
 * day.
 */
export function undoCheckIn(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await together((writes) => batchDelete(writes, 'checkIns', id))
  })
}

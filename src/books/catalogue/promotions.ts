/** Promotions change nothing that is stored: a price is cut at the moment of its sale. */

import { putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import {
  cleanScope,
  isPromotionChanged,
  type Promotion,
  type PromotionInput,
  promotionProblem,
  promotionState,
} from '@/core/catalogue/promotions'
import { cleanName, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { roundPercent } from '@/core/values/percent'
import { changedElsewhere, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { batchMerge, batchUpdate } from '@/store/writes/batch'
import { fieldDelete } from '@/store/writes/fieldValues'
import { requireUid } from '@/store/writes/paths'

type EditedPromotion = PromotionInput & {
  readonly id?: RecordId
  /** The stored promotion as the form found it. One that was changed or stopped since is not overwritten. */
  readonly opened?: Promotion
}

/**
 * `id` names the promotion to change. A form for a new one gives the id that it made when it opened, so that a second
 * press makes no second promotion. Saving a stopped one whose end is still to come lets it run again.
 */
export function savePromotion(
  { id, opened, ...typed }: EditedPromotion,
  idOfNew: RecordId = newId(),
): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const input = { ...typed, pct: roundPercent(Number(typed.pct)), scope: cleanScope(typed.scope) }
    refuseIf(promotionProblem(input))
    const stored = storedRow('promotions', id ?? idOfNew)
    if (id && !stored) throw new LedgerRefusal('هذا التخفيض غير موجود. ربما حُذف من جهاز آخر.')
    if (opened && stored && isPromotionChanged(opened, stored)) throw changedElsewhere()

    const promotion: Promotion = withoutAbsent({
      ...stored,
      ...input,
      id: id ?? idOfNew,
      name: cleanName(input.name),
      createdAt: stored?.createdAt ?? isoTime(),
      stoppedAt: input.to > isoDay() ? undefined : stored?.stoppedAt,
    })
    await together((writes) => putRebuilt(writes, 'promotions', promotion, stored))
    return promotion.id
  })
}

/** It counts as ended from that day on, also when it had yet to begin. */
export function stopPromotion(id: RecordId, day: IsoDay = isoDay()): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const promotion = storedRow('promotions', id)
    if (!promotion) throw new LedgerRefusal('هذا التخفيض غير موجود.')
    if (promotionState(promotion, day) === 'ended') return
    await together((writes) => batchMerge(writes, 'promotions', id, { stoppedAt: day }))
  })
}

export function resumePromotion(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!storedRow('promotions', id)?.stoppedAt) return
    // Not a merge: where another phone has deleted it meanwhile, that would leave a record without its fields.
    await together((writes) => batchUpdate(writes, 'promotions', id, { stoppedAt: fieldDelete() }))
  })
}

export function deletePromotion(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const promotion = storedRow('promotions', id)
    if (promotion) await together((writes) => deleteWithTrail(writes, 'promotions', promotion))
  })
}

/** Saving and deleting the properties that a business lets. */
import { assertMovementsLoaded } from '@/books/accounting/accountUse'
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { type Cleaners, cleanFlag, cleanPositive, editedFields } from '@/core/records/fieldCleaners'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import { propertyProblem, type RentalProperty } from '@/core/rentals/leases'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

/**
 * The details an edit may clear. The name stands apart because it is required, and the kind
 * because it falls back on the stored one.
 */
type PropertyDetails = Pick<RentalProperty, 'address' | 'value' | 'note' | 'archived'>

/** What an edit names without a value is cleared; what it does not name stays. */
export type PropertyInput = PropertyDetails &
  Partial<Pick<RentalProperty, 'id' | 'kind'>> &
  Pick<RentalProperty, 'name'>

/**
 * One cleaner for each detail above. Empty content comes out as absent: a value of 0 or a note of
 * spaces clears the field.
 */
const CLEANERS: Cleaners<PropertyDetails> = {
  address: cleanText,
  value: cleanPositive,
  note: cleanText,
  archived: cleanFlag,
}

export function saveProperty(input: PropertyInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    // Checked before anything is read or written. A missing value counts as 0 for the limit.
    refuseIf(propertyProblem(input) ?? amountLimitProblem(input.value ?? 0))
    const { id = newId() } = input
    const stored = storedRow('properties', id)
    // The order of the spreads matters: the stored fields come first, so what the input does not
    // name survives, and the cleaned edits then go over them.
    const property: RentalProperty = {
      ...stored,
      id,
      name: cleanName(input.name),
      kind: input.kind ?? stored?.kind ?? 'building',
      ...editedFields(CLEANERS, input),
      createdAt: stored?.createdAt ?? isoTime(),
    }
    await together((writes) => putEdited(writes, 'properties', property, stored))
    return id
  })
}

export function deleteProperty(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    // Without the list of units, the check below would find none and let a property go while its
    // units still point at it.
    assertMovementsLoaded(['units'])
    if (getData().units?.some(({ propertyId }) => propertyId === id)) {
      throw new LedgerRefusal('لهذا العقار وحدات. احذف الوحدات أولًا، أو أخفِ العقار من القائمة.')
    }
    const property = storedRow('properties', id)
    // A property that is already gone is passed over without an error, so deleting twice does no
    // harm.
    if (property) await together((writes) => deleteWithTrail(writes, 'properties', property))
  })
}

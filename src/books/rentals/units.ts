/** Saving and deleting the units of a property: what a lease is written on. */
import { assertMovementsLoaded } from '@/books/accounting/accountUse'
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { type Cleaners, cleanFlag, cleanPositive, editedFields } from '@/core/records/fieldCleaners'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import { nextUnitNames, type RentalUnit, unitProblem } from '@/core/rentals/leases'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/**
 * Creates, edits, flags and deletes rental units, each operation taking its turn through inTurn
 * and asking for a signed-in user first. Saving one unit and adding several share plannedUnit,
 * which checks the input against the snapshot and gives back a function that does the writing
 * later. That function runs inside together, so a refusal is thrown before the batch is begun.
 * Deleting looks at the leases first, since they refer to units by id.
 */
type UnitDetails = Pick<RentalUnit, 'floor' | 'area' | 'rent' | 'furnished' | 'maintenance' | 'note'>

/** What an edit names without a value is cleared; what it does not name stays. */
export type UnitInput = UnitDetails &
  Partial<Pick<RentalUnit, 'id' | 'kind'>> &
  Pick<RentalUnit, 'propertyId' | 'name'>

export type NewUnits = Pick<RentalUnit, 'propertyId' | 'kind' | 'rent'> & { readonly count: number }

/**
 * The fields that an edit may clear by naming them without a value. Name, kind and property are
 * not among them, because plannedUnit sets those itself.
 */
const CLEANERS: Cleaners<UnitDetails> = {
  floor: cleanText,
  area: cleanPositive,
  rent: cleanPositive,
  furnished: cleanFlag,
  maintenance: cleanFlag,
  note: cleanText,
}

export function saveUnit(input: UnitInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id = newId() } = input
    // The id is put in after the spread, so that a new one also replaces an id passed as
    // undefined.
    const write = plannedUnit({ ...input, id }, unitsOf(input.propertyId))
    await together(write)
    return id
  })
}

/** Numbers them on from the highest of their kind. They are there all, or none. */
export function addUnits({ propertyId, kind, count, rent }: NewUnits): Promise<RecordId[]> {
  return inTurn(async () => {
    requireUid()
    // Each new unit is checked against the units stored before this call, not against the others
    // being added with it. That their names differ among themselves rests on nextUnitNames.
    const others = unitsOf(propertyId)
    const units = nextUnitNames(kind, count, others).map((name) => ({
      id: newId(),
      propertyId,
      name,
      kind,
      rent,
    }))
    // Every unit is planned before the batch opens, so one refused unit stops the whole call with
    // nothing written.
    const planned = units.map((unit) => plannedUnit(unit, others))
    await together((writes) => {
      for (const write of planned) write(writes)
    })
    return units.map(({ id }) => id)
  })
}

function unitsOf(propertyId: RecordId): RentalUnit[] {
  // Names are numbered and compared against this list, so a half-loaded one would mislead both.
  // Properties are needed too, as plannedUnit looks up the property next.
  assertMovementsLoaded(['units', 'properties'])
  return getData().units?.filter((unit) => unit.propertyId === propertyId) ?? []
}

function plannedUnit(
  input: UnitInput & { readonly id: RecordId },
  others: readonly RentalUnit[],
): (writes: WriteBatch) => void {
  const { id, propertyId } = input
  // The rent limit is looked at when unitProblem finds nothing. A missing rent counts as 0 here.
  refuseIf(unitProblem(input, others, id) ?? amountLimitProblem(input.rent ?? 0))
  if (!storedRow('properties', propertyId)) throw new LedgerRefusal('هذا العقار غير موجود.')
  const stored = storedRow('units', id)
  // The order matters: the stored row comes first so that fields not named survive, and the edited
  // ones then go over it. The kind comes from the input, then from the stored row, then falls back
  // to a flat. An edit keeps the first createdAt.
  const unit: RentalUnit = {
    ...stored,
    id,
    propertyId,
    name: cleanName(input.name),
    kind: input.kind ?? stored?.kind ?? 'flat',
    ...editedFields(CLEANERS, input),
    createdAt: stored?.createdAt ?? isoTime(),
  }
  return (writes) => putEdited(writes, 'units', unit, stored)
}

/** The screens offer it only for a unit that is not let. */
export function setUnitMaintenance(unitId: RecordId, on: boolean): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!storedRow('units', unitId)) throw new LedgerRefusal('هذه الوحدة غير موجودة.')
    // Merges the flag alone, so the unit's name, rent and other details are not sent along.
    await together((writes) => batchMerge(writes, 'units', unitId, { maintenance: cleanFlag(on) }))
  })
}

/** One that was ever let stays: its leases name it. */
export function deleteUnit(unitId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    // Without this, leases that have not loaded would look like no leases, and the unit could be
    // deleted from under them.
    assertMovementsLoaded(['leases'])
    if (getData().leases?.some((lease) => lease.unitId === unitId)) {
      throw new LedgerRefusal('لهذه الوحدة عقود إيجار، فلا تُحذف.')
    }
    const unit = storedRow('units', unitId)
    // A unit that is already gone is no error: a second press resolves without writing.
    if (unit) await together((writes) => deleteWithTrail(writes, 'units', unit))
  })
}

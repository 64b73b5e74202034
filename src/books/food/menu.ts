/** What the business sets for a dish beside its product, and the groups of options that its dishes share. */
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import type { ModifierGroup } from '@/core/catalogue/menu'
import { cleanMenuSettings, type MenuSettings } from '@/core/catalogue/menuSettings'
import { cleanGroup, type GroupInput, groupProblem, isGroupChanged } from '@/core/catalogue/modifierGroup'
import { NO_SUCH_PRODUCT } from '@/core/catalogue/product'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { changedElsewhere, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge, batchPut, batchPutKeeping } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/** Changes what is named. A setting that is named without a value goes back to its default. */
export function saveMenuRow(productId: RecordId, changes: Partial<MenuSettings>): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!storedRow('catalog', productId)) throw new LedgerRefusal(NO_SUCH_PRODUCT)
    await together((writes) => batchMenuRow(writes, productId, changes))
  })
}

/** It leaves alone what another phone may be setting for the same dish. */
export function batchMenuRow(writes: WriteBatch, productId: RecordId, changes: Partial<MenuSettings>): void {
  const createdAt = storedRow('menu', productId)?.createdAt ?? isoTime()
  batchPutKeeping(writes, 'menu', { ...cleanMenuSettings(changes), id: productId, createdAt }, [])
}

/** For one day: the next morning the dish is back without anyone touching it. */
export function setSoldOut(productId: RecordId, isSoldOut: boolean, day: IsoDay = isoDay()): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!isSoldOut && !storedRow('menu', productId)) return
    const fields = { id: productId, soldOutOn: isSoldOut ? day : undefined }
    await together((writes) => batchMerge(writes, 'menu', productId, fields))
  })
}

/** The dish stays in the catalogue, and what were its sizes are sold by themselves again. */
export function deleteMenuRow(productId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (storedRow('menu', productId)) await together((writes) => batchDelete(writes, 'menu', productId))
  })
}

type EditedGroup = GroupInput & {
  /** A form for a new group gives the id that it made when it opened, so that a second press makes no second one. */
  readonly id?: RecordId
  /** The stored group as the form found it. One that was changed since is not overwritten. */
  readonly opened?: ModifierGroup
}

export function saveModifierGroup({ id = newId(), opened, ...group }: EditedGroup): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    refuseIf(groupProblem(group, getData().catalog))
    const stored = storedRow('modifierGroups', id)
    if (opened && (!stored || isGroupChanged(opened, stored))) throw changedElsewhere()
    const createdAt = stored?.createdAt ?? isoTime()
    await together((writes) =>
      batchPut(writes, 'modifierGroups', { ...stored, ...cleanGroup(group), id, createdAt }),
    )
    return id
  })
}

/** No dish asks it any longer. What was sold with it stays as it is. */
export function deleteModifierGroup(groupId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const group = storedRow('modifierGroups', groupId)
    const asking = getData().menu?.filter(({ groups }) => groups?.includes(groupId)) ?? []
    if (!group && asking.length === 0) return
    await together((writes) => {
      if (group) deleteWithTrail(writes, 'modifierGroups', group)
      for (const { id, groups } of asking)
        batchMenuRow(writes, id, { groups: groups?.filter((other) => other !== groupId) })
    })
  })
}

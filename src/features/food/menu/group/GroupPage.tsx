/*
 * Finds the group for an id and picks one of three pages: a bare one while data is absent, a
 * notice that the group is gone, or the editor.
 */
import type { RecordId } from '@/core/records/record'
import { useRecord } from '@/store/state/snapshot'
import { useProducts } from '@/store/views/lists'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { GroupEditor } from './GroupEditor'

const TITLE = 'مجموعة اختيارات'

const GONE = { icon: 'zoom', title: 'لم تعد هذه المجموعة موجودة', body: 'ربما حُذفت من جهاز آخر.' } as const

/** Without an id it makes a new group. */
export function GroupPage({ id }: { id: RecordId | undefined }) {
  const catalog = useProducts()
  const group = useUntilLeft(id, useRecord('modifierGroups', id))
  // Undefined is still open and null is gone, so the strict comparison matters: a looser one would
  // never let the notice below appear.
  if (!catalog || (id && group === undefined)) return <StatePage title={TITLE} />
  if (id && !group) return <StatePage title={TITLE} empty={GONE} />
  return <GroupEditor group={group ?? undefined} catalog={catalog} />
}

import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useModifierGroups, useProducts } from '@/store/views/lists'
import { StatePage } from '@/ui/page/StatePage'
import { GroupEditor } from './GroupEditor'

const TITLE = 'مجموعة اختيارات'

const GONE = { icon: 'zoom', title: 'لم تعد هذه المجموعة موجودة', body: 'ربما حُذفت من جهاز آخر.' } as const

/** Without an id it makes a new group. */
export function GroupPage({ id }: { id: RecordId | undefined }) {
  const catalog = useProducts()
  const groups = useModifierGroups()
  if (!catalog || (id && !groups)) return <StatePage title={TITLE} />
  const group = id ? byId(groups).get(id) : undefined
  if (id && !group) return <StatePage title={TITLE} empty={GONE} />
  return <GroupEditor group={group} catalog={catalog} />
}

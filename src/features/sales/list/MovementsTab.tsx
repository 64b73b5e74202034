import { RecordsList } from '@/features/personal/records/RecordsList'
import { EngineerElsewhere } from '@/features/projects/EngineerElsewhere'
import { useActingRole } from '@/store/team/capabilities'
import { useInPersonalSpace } from '@/store/views/personal'
import { Movements } from './Movements'
import { MOVEMENTS_TITLE } from './MovementsHead'

/** The invoices tab; in the personal space, its records. A site engineer's books hold no sales, so he is sent to his own pages. */
export function MovementsTab() {
  const { role } = useActingRole()
  if (useInPersonalSpace()) return <RecordsList tab />
  return role === 'engineer' ? <EngineerElsewhere title={MOVEMENTS_TITLE} /> : <Movements />
}

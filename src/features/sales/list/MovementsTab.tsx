import { EngineerElsewhere } from '@/features/projects/EngineerElsewhere'
import { useActingRole } from '@/store/team/capabilities'
import { Movements } from './Movements'
import { MOVEMENTS_TITLE } from './MovementsHead'

/** The invoices tab. A site engineer's books hold no sales, so he is sent to his own pages. */
export function MovementsTab() {
  const { role } = useActingRole()
  return role === 'engineer' ? <EngineerElsewhere title={MOVEMENTS_TITLE} /> : <Movements />
}

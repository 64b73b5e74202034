import { EngineerElsewhere } from '@/features/projects/EngineerElsewhere'
import { useActingRole } from '@/store/team/capabilities'
import { useWords } from '@/store/views/settings'
import { Customers } from './Customers'

/** The customers tab. A site engineer has no business with what they owe. */
export function CustomersTab() {
  const { role } = useActingRole()
  const { customers } = useWords()
  return role === 'engineer' ? <EngineerElsewhere title={customers} /> : <Customers />
}

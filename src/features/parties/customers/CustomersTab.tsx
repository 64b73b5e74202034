import { AccountsList } from '@/features/personal/accounts/AccountsList'
import { EngineerElsewhere } from '@/features/projects/EngineerElsewhere'
import { useActingRole } from '@/store/team/capabilities'
import { useInPersonalSpace } from '@/store/views/personal'
import { useWords } from '@/store/views/settings'
import { Customers } from './Customers'

/** The customers tab. The personal space has its accounts there, and a site engineer no business with what is owed. */
export function CustomersTab() {
  const { role } = useActingRole()
  const { customers } = useWords()
  if (useInPersonalSpace()) return <AccountsList tab />
  return role === 'engineer' ? <EngineerElsewhere title={customers} /> : <Customers />
}

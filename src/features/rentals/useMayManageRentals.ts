import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'

/** Whoever writes properties and leases both bills the rent and spends on the building. */
export function useMayManageRentals(): boolean {
  const { sell, manageExpenses } = useCapabilities()
  return useViewAs() === null && sell && manageExpenses
}

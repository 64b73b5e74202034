import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'

/** Whoever changes the contracts of a project both bills its client and spends on it. */
export function useMayManageContracts(): boolean {
  const { sell, manageExpenses } = useCapabilities()
  return useViewAs() === null && sell && manageExpenses
}

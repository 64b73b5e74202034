import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'

/** Whoever keeps the catalogue also writes its bills, sets its prices, and registers its dates and devices. */
export function useMayManageCatalogue(): boolean {
  const { manageCatalogue } = useCapabilities()
  return useViewAs() === null && manageCatalogue
}

import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'

/** Whoever sells the goods or keeps their shelf may send them to a site, and take them back. */
export function useMayIssue(): boolean {
  const { sell, manageCatalogue } = useCapabilities()
  return useViewAs() === null && (sell || manageCatalogue)
}

/*
 * Gives the router `Collections`, and takes nothing from the address.
 */
import { Collections } from '@/features/parties/collect/Collections'

export default function CollectionsRoute() {
  return <Collections />
}

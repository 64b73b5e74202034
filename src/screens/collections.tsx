import { Collections } from '@/features/sales/collect/Collections'

export default function CollectionsRoute() {
  return <Collections />
}

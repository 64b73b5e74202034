/*
 * Opens a party's statement, where `id` belongs to a customer unless `party` is exactly
 * `supplier`; the project is optional.
 */
import { useLocalSearchParams } from 'expo-router'

import { Statement } from '@/features/parties/statement/Statement'

export default function StatementRoute() {
  const { id, party, project } = useLocalSearchParams<{ id: string; party?: string; project?: string }>()
  return <Statement party={party === 'supplier' ? 'supplier' : 'customer'} partyId={id} projectId={project} />
}

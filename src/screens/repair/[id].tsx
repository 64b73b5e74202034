/*
 * Opens one repair, mounted anew for another id.
 */
import { useLocalSearchParams } from 'expo-router'

import { RepairScreen } from '@/features/repairs/ticket/RepairScreen'

export default function RepairRoute() {
  const { id, edit, print } = useLocalSearchParams<{ id: string; edit?: string; print?: string }>()
  // The mere presence of `edit` counts, even when empty, while `print` must be exactly `receipt`.
  return <RepairScreen key={id} id={id} isEditing={edit !== undefined} isNew={print === 'receipt'} />
}

/*
 * Shows the attachments of one record when the address carries a `ref`, and the library when it is
 * absent or empty.
 */
import { useLocalSearchParams } from 'expo-router'

import { Library } from '@/features/attachments/library/Library'
import { RecordAttachments } from '@/features/attachments/library/RecordAttachments'

export default function AttachmentsRoute() {
  const { ref } = useLocalSearchParams<{ ref?: string }>()
  return ref ? <RecordAttachments recordRef={ref} /> : <Library />
}

/*
 * Opens the invoice editor, which mounts anew when `id` changes but not when only another
 * parameter does.
 */
import { useLocalSearchParams } from 'expo-router'

import { NewInvoice } from '@/features/sales/editor/NewInvoice'
import type { EditorAddress } from '@/features/sales/editor/useOpeningForm'

export default function NewInvoiceRoute() {
  const address = useLocalSearchParams<EditorAddress>()
  return <NewInvoice key={address.id} address={address} />
}

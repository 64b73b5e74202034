/*
 * Opens one invoice, mounted afresh for each id, with the other parameters passed on as text in
 * `opening`.
 */
import { useLocalSearchParams } from 'expo-router'

import { InvoiceScreen } from '@/features/sales/page/InvoiceScreen'

type Address = { id: string; saved?: string; collect?: string; cancel?: string }

export default function InvoiceRoute() {
  const { id, saved, collect, cancel } = useLocalSearchParams<Address>()
  return <InvoiceScreen key={id} id={id} opening={{ saved, collect, cancel }} />
}

/*
 * Opens one price list for editing and mounts the editor anew for another id.
 */
import { useLocalSearchParams } from 'expo-router'

import { PriceListEditor } from '@/features/wholesale/prices/PriceListEditor'

export default function PriceListRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <PriceListEditor key={id} address={id} />
}

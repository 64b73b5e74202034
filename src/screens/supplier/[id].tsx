import { useLocalSearchParams } from 'expo-router'

import { SupplierScreen } from '@/features/parties/supplier/SupplierScreen'

type Address = { id: string; pay?: string; edit?: string; cheque?: string }

export default function SupplierRoute() {
  const { id, pay, edit, cheque } = useLocalSearchParams<Address>()
  return <SupplierScreen key={id} id={id} opening={{ pay, edit, cheque }} />
}

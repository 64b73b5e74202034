import { useLocalSearchParams } from 'expo-router'

import { VoucherScreen } from '@/features/sales/voucher/VoucherScreen'

export default function VoucherRoute() {
  const { kind, id } = useLocalSearchParams<{ kind: string; id: string }>()
  return <VoucherScreen kind={kind} id={id} />
}

/*
 * Opens a voucher by the kind and id in its path; only `move=1` sets `isMoving`.
 */
import { useLocalSearchParams } from 'expo-router'

import { VoucherScreen } from '@/features/sales/voucher/VoucherScreen'

export default function VoucherRoute() {
  const { kind, id, move } = useLocalSearchParams<{ kind: string; id: string; move?: string }>()
  return <VoucherScreen kind={kind} id={id} isMoving={move === '1'} />
}

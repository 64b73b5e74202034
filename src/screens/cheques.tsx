import { useLocalSearchParams } from 'expo-router'

import { Cheques } from '@/features/money/cheques/Cheques'

export default function ChequesRoute() {
  const { cheque } = useLocalSearchParams<{ cheque?: string }>()
  return <Cheques toClear={cheque} />
}

import { useLocalSearchParams } from 'expo-router'

import { Join } from '@/features/account/join/Join'

export default function JoinRoute() {
  const { code } = useLocalSearchParams<{ code?: string | string[] }>()
  // An address may name the parameter twice.
  return <Join given={Array.isArray(code) ? code[0] : code} />
}

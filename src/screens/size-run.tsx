/*
 * Opens the size run, mounted anew for another style; the style may be missing.
 */
import { useLocalSearchParams } from 'expo-router'

import { SizeRunScreen } from '@/features/catalogue/styles/sizeRun/SizeRunScreen'

export default function SizeRunRoute() {
  const { style } = useLocalSearchParams<{ style?: string }>()
  return <SizeRunScreen key={style} styleId={style} />
}

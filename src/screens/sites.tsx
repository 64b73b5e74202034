/*
 * Opens the sites page, where `spend` is true only for `spend=1`.
 */
import { useLocalSearchParams } from 'expo-router'

import { SitesPage } from '@/features/projects/site/SitesPage'

export default function SitesRoute() {
  const { spend } = useLocalSearchParams<{ spend?: string }>()
  return <SitesPage spend={spend === '1'} />
}

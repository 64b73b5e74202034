/*
 * Opens one issue of site materials by the id in its address.
 */
import { useLocalSearchParams } from 'expo-router'

import { SiteIssuePage } from '@/features/projects/materials/SiteIssuePage'

export default function SiteIssueRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <SiteIssuePage id={id} />
}

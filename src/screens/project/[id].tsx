/*
 * Opens one project's page by the id in its address.
 */
import { useLocalSearchParams } from 'expo-router'

import { ProjectPage } from '@/features/projects/page/ProjectPage'

export default function ProjectRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <ProjectPage id={id} />
}

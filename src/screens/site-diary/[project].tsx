/*
 * Opens a project's site diary; the key joins project and date, so a change of either mounts it
 * anew.
 */
import { useLocalSearchParams } from 'expo-router'

import { SiteDiary } from '@/features/projects/diary/SiteDiary'

export default function SiteDiaryRoute() {
  const { project, date } = useLocalSearchParams<{ project: string; date?: string }>()
  return <SiteDiary key={`${project} ${date}`} projectId={project} date={date} />
}

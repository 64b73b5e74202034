import { router } from 'expo-router'

import { useCapabilities } from '@/store/team/capabilities'
import { StatePage } from '@/ui/page/StatePage'

/** In place of a page whose days are filed under projects, while there is none to file them under. */
export function NoRunningProject({ title, body }: { title: string; body: string }) {
  const { sell } = useCapabilities()
  const way = sell
    ? {
        action: 'مشروع جديد',
        onAction: () => router.push({ pathname: '/project/new/[id]', params: { id: '_' } }),
      }
    : { action: 'المشاريع', onAction: () => router.replace('/projects') }
  return <StatePage title={title} empty={{ icon: 'cube', title: 'لا مشروع جارٍ', body, ...way }} />
}

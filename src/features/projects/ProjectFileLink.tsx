import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import { Button } from '@/ui/controls/Button'

/** From a paper of a project to the project's page. */
export function ProjectFileLink({ id, name }: { id: RecordId; name?: string }) {
  const open = () => router.push({ pathname: '/project/[id]', params: { id } })
  return (
    <Button variant="ghost" onPress={open}>
      {name ? `ملف المشروع: ${name}` : 'ملف المشروع'}
    </Button>
  )
}

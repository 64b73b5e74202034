/*
 * Tells that there are no sales reps yet, and names the way to the team page only for a user who
 * may manage members.
 */
import { router } from 'expo-router'

import { useCapabilities } from '@/store/team/capabilities'
import { EmptyState } from '@/ui/page/EmptyState'

export function NoReps() {
  const { manageMembers } = useCapabilities()
  return (
    <EmptyState
      icon="flag"
      title="لا يوجد مندوبون بعد"
      body="اجعل أحد أعضاء الفريق «مندوب مبيعات» من «الفريق والصلاحيات»."
      action={manageMembers ? 'الفريق والصلاحيات' : undefined}
      onAction={() => router.push('/team')}
    />
  )
}

import { router } from 'expo-router'

import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'

/** What a site engineer sees in place of a tab of the office. */
export function EngineerElsewhere({ title }: { title: string }) {
  return (
    <Screen>
      <PageHeader title={title} />
      <EmptyState
        title="هذه الصفحة لمكتب الشركة"
        body="حسابك مهندس موقع: مشاريعك وعهدتك واليومية ويوميات الموقع كلها في «مواقعي»."
        action="مواقعي"
        onAction={() => router.navigate('/home')}
      />
    </Screen>
  )
}

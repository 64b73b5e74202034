import { useSetting } from '@/store/views/settings'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SiteWork } from './SiteWork'

/** What the home of a site engineer shows, for whoever comes by a link, and for others who hold a custody. */
export function SitesPage({ spend }: { spend: boolean }) {
  return (
    <Screen>
      <PageHeader title="مواقعي" subtitle={useSetting('merchantName').trim()} back />
      <SiteWork spend={spend} />
    </Screen>
  )
}

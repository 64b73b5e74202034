import { type Href, router } from 'expo-router'

import { pageAt } from '@/core/pages'
import type { Capability } from '@/core/team/capabilities'
import { useCapabilities } from '@/store/team/capabilities'
import { ProjectActions } from '@/ui/controls/ProjectActions'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { TourAnchor } from '@/ui/page/tourSlots'

type Job = {
  readonly path: string
  readonly label: string
  readonly needs: readonly Capability[]
  /** Where the job is more than the plain opening of its page. */
  readonly href?: Href
}

type Actions = { readonly primary: Job; readonly tiles: readonly (Job & { readonly icon: FlatIconName })[] }

const EXPENSE = {
  path: '/expenses',
  label: 'مصروف',
  icon: 'wallet-money',
  needs: ['manageExpenses'],
} as const
const QUOTE: Href = { pathname: '/new', params: { type: 'quote' } }

const OF_OFFICES: Actions = {
  primary: { path: '/new', label: 'فاتورة جديدة', needs: ['sell'] },
  tiles: [
    { path: '/new', label: 'عرض سعر', icon: 'clipboard-list', needs: ['sell'], href: QUOTE },
    { path: '/collect', label: 'قبض دفعة', icon: 'hand-money', needs: [] },
    EXPENSE,
  ],
}

const OF_RENTALS: Actions = {
  primary: { path: '/lease/new', label: 'عقد إيجار جديد', needs: ['sell', 'manageExpenses'] },
  tiles: [
    { path: '/collect', label: 'استلام الإيجار', icon: 'hand-money', needs: [] },
    EXPENSE,
    { path: '/new', label: 'فاتورة', icon: 'bill-list', needs: ['sell'] },
  ],
}

export function OfficeActions({ isRentals }: { isRentals: boolean }) {
  const can = useCapabilities()
  // The page of a job may still be to come.
  const offered = <Offered extends Job>(job: Offered) => {
    const page = pageAt(job.path)
    if (!page || !job.needs.every((name) => can[name])) return []
    return [{ ...job, key: job.label, onPress: () => router.push(job.href ?? page.path) }]
  }
  const { primary, tiles } = isRentals ? OF_RENTALS : OF_OFFICES
  return (
    <TourAnchor id="home.actions">
      <ProjectActions primary={offered(primary)[0]} tiles={tiles.flatMap(offered)} />
    </TourAnchor>
  )
}

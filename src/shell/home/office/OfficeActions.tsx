/*
 * Offers the main jobs of an office or a rentals business as one primary button and a row of
 * tiles. Two constant sets describe the jobs, and the component picks one and drops what the
 * user's capabilities don't allow.
 */
import { type Href, router } from 'expo-router'

import type { Capability } from '@/core/team/capabilities'
import { useCapabilities } from '@/store/team/capabilities'
import { ProjectActions } from '@/ui/controls/ProjectActions'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { TourAnchor } from '@/ui/page/tourSlots'

type Job = {
  readonly href: Href
  readonly label: string
  /**
   * All of these must be held, not just one of them: a new lease needs both selling and managing
   * expenses.
   */
  readonly needs: readonly Capability[]
}

type Actions = { readonly primary: Job; readonly tiles: readonly (Job & { readonly icon: FlatIconName })[] }

const EXPENSE = {
  href: '/expenses',
  label: 'مصروف',
  icon: 'wallet-money',
  needs: ['manageExpenses'],
} as const
const QUOTE: Href = { pathname: '/new', params: { type: 'quote' } }

const OF_OFFICES: Actions = {
  primary: { href: '/new', label: 'فاتورة جديدة', needs: ['sell'] },
  tiles: [
    { href: QUOTE, label: 'عرض سعر', icon: 'clipboard-list', needs: ['sell'] },
    { href: '/collect', label: 'قبض دفعة', icon: 'hand-money', needs: ['managePayments'] },
    EXPENSE,
  ],
}

const OF_RENTALS: Actions = {
  primary: { href: '/lease/new', label: 'عقد إيجار جديد', needs: ['sell', 'manageExpenses'] },
  tiles: [
    { href: '/collect', label: 'استلام الإيجار', icon: 'hand-money', needs: ['managePayments'] },
    EXPENSE,
    { href: '/new', label: 'فاتورة', icon: 'bill-list', needs: ['sell'] },
  ],
}

export function OfficeActions({ isRentals }: { isRentals: boolean }) {
  const can = useCapabilities()
  // Gives a list of one job or none, so that flatMap leaves out forbidden tiles and the first
  // element of an empty list is an undefined primary. The label becomes the key, so labels must
  // differ within a set of tiles.
  const offered = <Offered extends Job>(job: Offered) =>
    job.needs.every((name) => can[name])
      ? [{ ...job, key: job.label, onPress: () => router.push(job.href) }]
      : []
  const { primary, tiles } = isRentals ? OF_RENTALS : OF_OFFICES
  return (
    <TourAnchor id="home.actions">
      <ProjectActions primary={offered(primary)[0]} tiles={tiles.flatMap(offered)} />
    </TourAnchor>
  )
}

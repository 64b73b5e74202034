import { type Href, router } from 'expo-router'

import { useCapabilities } from '@/store/team/capabilities'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { TourAnchor } from '@/ui/page/tourSlots'

function tile(key: string, label: string, icon: FlatIconName, page: Href): PageAction {
  return { key, label, icon, onPress: () => router.push(page) }
}

const NEW_INVOICE = { label: 'فاتورة جديدة', onPress: () => router.push('/new') }
const QUOTE = tile('quote', 'عرض سعر', 'clipboard-list', { pathname: '/new', params: { type: 'quote' } })
const COLLECT = tile('collect', 'قبض دفعة', 'hand-money', '/collect')
const COLLECT_RENT = tile('rent', 'استلام الإيجار', 'hand-money', '/collect')
const INVOICE = tile('invoice', 'فاتورة', 'bill-list', '/new')

export function OfficeActions({ isRentals }: { isRentals: boolean }) {
  const { sell } = useCapabilities()
  return (
    <TourAnchor id="home.actions">
      {isRentals ? (
        <ProjectActions tiles={sell ? [COLLECT_RENT, INVOICE] : [COLLECT_RENT]} />
      ) : (
        <ProjectActions
          primary={sell ? NEW_INVOICE : undefined}
          tiles={sell ? [QUOTE, COLLECT] : [COLLECT]}
        />
      )}
    </TourAnchor>
  )
}

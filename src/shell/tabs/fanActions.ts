/** What the create button offers to whom. */
import type { Href } from 'expo-router'

import { type ActingRole, capabilitiesOfActing } from '@/core/team/actingRole'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

export type FanAction = {
  readonly key: string
  readonly label: string
  readonly icon: FlatIconName
  readonly href: Href
}

const INVOICE: FanAction = { key: 'invoice', label: 'فاتورة جديدة', icon: 'document-add', href: '/new' }

const COLLECT: FanAction = { key: 'collect', label: 'قبض دفعة', icon: 'hand-money', href: '/collect' }

const QUOTE: FanAction = {
  key: 'quote',
  label: 'عرض سعر',
  icon: 'document-text',
  href: { pathname: '/new', params: { type: 'quote' } },
}

/** The first is drawn nearest the button. */
export function fanActionsOf(acting: ActingRole, inPersonalSpace: boolean): readonly FanAction[] {
  if (inPersonalSpace || acting.role === 'engineer') return []
  return capabilitiesOfActing(acting).sell ? [INVOICE, COLLECT, QUOTE] : [COLLECT]
}

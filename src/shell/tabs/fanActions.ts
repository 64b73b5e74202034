/** What the create button offers to whom. */
import type { Href } from 'expo-router'
import type { ReactNode } from 'react'

import { isAmongModules, pageAt } from '@/core/pages'
import { type ActingRole, capabilitiesOfActing } from '@/core/team/actingRole'
import { gateFor } from '@/core/team/routeGates'
import type { ModuleId } from '@/core/trade/modules'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

export type FanAction = {
  readonly key: string
  readonly label: string
  readonly icon: FlatIconName
  /** A drawing that takes the icon's place. */
  readonly mark?: ReactNode
  /** The page that it opens, or what it does instead. */
  readonly href: Href | (() => void)
}

type Job = {
  readonly key: string
  readonly path: string
  /** What sets the job apart from the plain opening of its page. */
  readonly as?: Partial<FanAction>
}

/** The first is drawn nearest the button. */
const JOBS: readonly Job[] = [
  { key: 'invoice', path: '/new' },
  { key: 'pos', path: '/pos' },
  { key: 'collect', path: '/collect' },
  {
    key: 'quote',
    path: '/new',
    as: { label: 'عرض سعر', icon: 'document-text', href: { pathname: '/new', params: { type: 'quote' } } },
  },
]

/** The one thing that a site engineer makes from anywhere. */
const SPEND: FanAction = {
  key: 'spend',
  label: 'صرف من العهدة',
  icon: 'wallet-money',
  href: { pathname: '/sites', params: { spend: '1' } },
}

const personalRecord = (kind: 'expense' | 'income' | 'transfer'): Href => ({
  pathname: '/personal/record',
  params: { kind },
})

const PERSONAL: readonly FanAction[] = [
  { key: 'pf-expense', label: 'مصروف', icon: 'cash-out', href: personalRecord('expense') },
  { key: 'pf-income', label: 'دخل', icon: 'banknote-2', href: personalRecord('income') },
  { key: 'pf-transfer', label: 'تحويل', icon: 'round-transfer-horizontal', href: personalRecord('transfer') },
]

export function fanActionsOf(
  acting: ActingRole,
  inPersonalSpace: boolean,
  modules: readonly ModuleId[],
): readonly FanAction[] {
  if (inPersonalSpace) return PERSONAL
  if (acting.role === 'engineer') return [SPEND]
  const can = capabilitiesOfActing(acting)
  return JOBS.flatMap(({ key, path, as }) => {
    const page = pageAt(path)
    if (!page?.icon || gateFor(path, can) || !isAmongModules(page, modules)) return []
    return { key, label: page.title, icon: page.icon, href: page.path, ...as }
  })
}

/** What the create button offers to whom. */
import type { Href } from 'expo-router'
import type { ReactNode } from 'react'

import { isAmongModules, pageAt } from '@/core/pages'
import { type ActingRole, capabilitiesOfActing } from '@/core/team/actingRole'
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

const COLLECT: Job = { key: 'collect', path: '/collect' }

/** The first is drawn nearest the button. */
const JOBS: readonly Job[] = [
  { key: 'invoice', path: '/new' },
  { key: 'pos', path: '/pos' },
  COLLECT,
  {
    key: 'quote',
    path: '/new',
    as: { label: 'عرض سعر', icon: 'document-text', href: { pathname: '/new', params: { type: 'quote' } } },
  },
]

export function fanActionsOf(
  acting: ActingRole,
  inPersonalSpace: boolean,
  modules: readonly ModuleId[],
): readonly FanAction[] {
  if (inPersonalSpace || acting.role === 'engineer') return []
  const { sell } = capabilitiesOfActing(acting)
  return (sell ? JOBS : [COLLECT]).flatMap(({ key, path, as }) => {
    const page = pageAt(path)
    if (!page?.icon || !isAmongModules(page, modules)) return []
    return { key, label: page.title, icon: page.icon, href: page.path, ...as }
  })
}

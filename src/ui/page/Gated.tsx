import type { ComponentProps, PropsWithChildren } from 'react'

import { holds, type Needed } from '@/core/team/capabilities'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import type { EmptyState } from './EmptyState'
import { StatePage } from './StatePage'

type GatedProps = PropsWithChildren<{
  can: Needed
  /** Heads the page in place of which this stands. */
  title: string
  /** Why the page is closed to others. Without it they see it loading, under what the guard of the route tells them. */
  locked?: ComponentProps<typeof EmptyState>
}>

/** A page that is drawn only for whoever holds the rights, and not before it is known who acts. */
export function Gated({ can, title, locked, children }: GatedProps) {
  const { roleKnown } = useActingRole()
  const isAllowed = holds(useCapabilities(), can)
  if (roleKnown && isAllowed) return children
  return <StatePage title={title} empty={roleKnown ? locked : undefined} />
}

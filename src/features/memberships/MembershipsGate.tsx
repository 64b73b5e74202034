import type { PropsWithChildren } from 'react'

import type { Capability } from '@/core/team/capabilities'
import { useHasModule, useSettingsLoaded } from '@/store/views/settings'
import { Gated } from '@/ui/page/Gated'
import { StatePage } from '@/ui/page/StatePage'

const SWITCHED_OFF = 'الاشتراكات غير مفعّلة'

type MembershipsGateProps = PropsWithChildren<{
  title: string
  /** Beside the right that the route asks for. */
  can?: Capability
  /** How they are switched on. */
  way?: string
}>

/** A page of a business that sells memberships. */
export function MembershipsGate({
  title,
  can,
  way = 'فعّل «الاشتراكات» من الإعدادات، في «نوع النشاط» ثم «أقسام إضافية».',
  children,
}: MembershipsGateProps) {
  const isLoaded = useSettingsLoaded()
  const hasMemberships = useHasModule('memberships')
  if (!hasMemberships) {
    const empty = { icon: 'calendar', title: SWITCHED_OFF, body: way } as const
    return <StatePage title={title} empty={isLoaded ? empty : undefined} />
  }
  if (!can) return children
  return (
    <Gated can={can} title={title}>
      {children}
    </Gated>
  )
}

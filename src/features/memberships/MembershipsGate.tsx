import type { PropsWithChildren } from 'react'

import type { Capability } from '@/core/team/capabilities'
import { Gated } from '@/ui/page/Gated'
import { ModuleGate } from '@/ui/page/ModuleGate'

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
  const off = { icon: 'calendar', title: 'الاشتراكات غير مفعّلة', body: way } as const
  return (
    <ModuleGate module="memberships" title={title} off={off}>
      {can ? (
        <Gated can={can} title={title}>
          {children}
        </Gated>
      ) : (
        children
      )}
    </ModuleGate>
  )
}

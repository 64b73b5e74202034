import type { PropsWithChildren } from 'react'

import { ModuleGate } from '@/ui/page/ModuleGate'

type MembershipsGateProps = PropsWithChildren<{
  title: string
  /** How they are switched on. */
  way?: string
}>

/** A page of a business that sells memberships. */
export function MembershipsGate({
  title,
  way = 'فعّل «الاشتراكات» من الإعدادات، في «نوع النشاط» ثم «أقسام إضافية».',
  children,
}: MembershipsGateProps) {
  const off = { icon: 'calendar', title: 'الاشتراكات غير مفعّلة', body: way } as const
  return (
    <ModuleGate module="memberships" title={title} off={off}>
      {children}
    </ModuleGate>
  )
}

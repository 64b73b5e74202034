import type { PropsWithChildren } from 'react'

import { ModuleGate } from '@/ui/page/ModuleGate'

type RepsGateProps = PropsWithChildren<{
  title: string
  subtitle?: string
  /** What is said to be switched off. */
  off?: string
}>

/** The pages of a business that sends reps out. */
export function RepsGate({ title, subtitle, off = 'المندوبون والخطوط', children }: RepsGateProps) {
  const body = 'فعّل «المندوبون والخطوط» من «نوع النشاط» في الإعدادات.'
  const empty = { icon: 'flag', title: `${off} غير مفعّلة`, body } as const
  return (
    <ModuleGate module="salesReps" title={title} subtitle={subtitle} off={empty}>
      {children}
    </ModuleGate>
  )
}

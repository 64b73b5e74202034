import type { PropsWithChildren } from 'react'

import { useHasModule, useSettingsLoaded } from '@/store/views/settings'
import { StatePage } from '@/ui/page/StatePage'

type RepsGateProps = PropsWithChildren<{
  title: string
  subtitle?: string
  /** What is said to be switched off. */
  off?: string
}>

/** The pages of a business that sends reps out. */
export function RepsGate({ title, subtitle, off = 'المندوبون والخطوط', children }: RepsGateProps) {
  const isLoaded = useSettingsLoaded()
  const hasReps = useHasModule('salesReps')
  if (!isLoaded) return <StatePage title={title} subtitle={subtitle} />
  if (hasReps) return children
  const body = 'فعّل «المندوبون والخطوط» من «نوع النشاط» في الإعدادات.'
  return <StatePage title={title} empty={{ icon: 'flag', title: `${off} غير مفعّلة`, body }} />
}

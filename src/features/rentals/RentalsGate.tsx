import type { PropsWithChildren } from 'react'

import { useHasModule, useSettingsLoaded } from '@/store/views/settings'
import { Gated } from '@/ui/page/Gated'
import { StatePage } from '@/ui/page/StatePage'

const SWITCHED_OFF = {
  icon: 'key',
  title: 'العقارات غير مفعّلة',
  body: 'فعّلها من «نوع النشاط» في الإعدادات.',
} as const

/** A rentals page, for a business that lets property and a member who may see its accounts. */
export function RentalsGate({ title, children }: PropsWithChildren<{ title: string }>) {
  const isLoaded = useSettingsLoaded()
  const hasRentals = useHasModule('rentals')
  if (!hasRentals) return <StatePage title={title} empty={isLoaded ? SWITCHED_OFF : undefined} />
  return (
    <Gated can="closeAccounts" title={title}>
      {children}
    </Gated>
  )
}

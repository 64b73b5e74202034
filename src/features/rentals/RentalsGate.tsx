import type { PropsWithChildren } from 'react'

import { Gated } from '@/ui/page/Gated'
import { ModuleGate } from '@/ui/page/ModuleGate'

const SWITCHED_OFF = {
  icon: 'key',
  title: 'العقارات غير مفعّلة',
  body: 'فعّلها من «نوع النشاط» في الإعدادات.',
} as const

/** A rentals page, for a business that lets property and a member who may see its accounts. */
export function RentalsGate({ title, children }: PropsWithChildren<{ title: string }>) {
  return (
    <ModuleGate module="rentals" title={title} off={SWITCHED_OFF}>
      <Gated can="closeAccounts" title={title}>
        {children}
      </Gated>
    </ModuleGate>
  )
}

/*
 * Puts attendance pages behind the manageExpenses capability, by handing Gated the children and a
 * notice to show in their place. A page can replace the notice's title through locked, while its
 * body stays the same.
 */
import type { ComponentProps, PropsWithChildren } from 'react'

import type { EmptyState } from '@/ui/page/EmptyState'
import { Gated } from '@/ui/page/Gated'

type ManagersOnlyProps = PropsWithChildren<{ title: string; locked?: string }>

/** A page of attendance, for whoever manages the staff. */
export function ManagersOnly({ title, locked, children }: ManagersOnlyProps) {
  const why: ComponentProps<typeof EmptyState> = {
    icon: 'lock',
    title: locked ?? 'الحضور لصاحب النشاط ومن يدير الموظفين',
    body: 'دورك في هذا النشاط لا يشمل حضور الموظفين.',
  }
  return (
    <Gated can="manageExpenses" title={title} locked={why}>
      {children}
    </Gated>
  )
}

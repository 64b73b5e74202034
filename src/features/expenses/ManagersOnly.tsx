/*
 * Shows a page only to accounts that may manage expenses; others get a locked notice saying that
 * their account records sales and does not see expenses.
 */
import type { PropsWithChildren } from 'react'

import { Gated } from '@/ui/page/Gated'

const LOCKED = {
  icon: 'lock',
  title: 'المصروفات لصاحب النشاط',
  body: 'حسابك يسجّل البيع، ولا يرى المصروفات.',
} as const

/** A page for whoever manages the expenses. */
export function ManagersOnly({ title, children }: PropsWithChildren<{ title: string }>) {
  return (
    <Gated can="manageExpenses" title={title} locked={LOCKED}>
      {children}
    </Gated>
  )
}

import type { PropsWithChildren } from 'react'

import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { StatePage } from '@/ui/page/StatePage'

const LOCKED = {
  icon: 'lock',
  title: 'المصروفات لصاحب النشاط',
  body: 'حسابك يسجّل البيع، ولا يرى المصروفات.',
} as const

/** A page for whoever manages the expenses. Others are told why it is closed to them. */
export function ManagersOnly({ title, children }: PropsWithChildren<{ title: string }>) {
  const { roleKnown } = useActingRole()
  const { manageExpenses } = useCapabilities()
  if (!roleKnown || !manageExpenses) return <StatePage title={title} empty={roleKnown ? LOCKED : undefined} />
  return children
}

/*
 * Lays out the due expenses nudge: the total beside the title in the debt colour, and a body
 * worded from the names. Title and body come from the core module, and the hook that supplies the
 * nudge also supplies its postponing.
 */
import { router } from 'expo-router'

import { DUE_NUDGE_TITLE, dueNudgeBody } from '@/core/expenses/dueNudge'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { NudgeCard } from './NudgeCard'
import type { DueNudge } from './useDueNudge'

export function DueNudgeCard({ nudge: { names, total, later } }: { nudge: DueNudge }) {
  const { c } = useTheme()
  return (
    <NudgeCard
      icon="bill-list"
      tone="warn"
      title={DUE_NUDGE_TITLE}
      figure={<Amount value={total} tone={c.debt} size={14} />}
      action="سجّلها"
      onAction={() => router.push('/expenses')}
      onLater={later}
    >
      <Muted size={12.5}>{dueNudgeBody(names)}</Muted>
    </NudgeCard>
  )
}

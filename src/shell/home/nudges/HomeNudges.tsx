import { BusinessTypeCard } from '@/features/onboarding/businessType/BusinessTypeCard'
import { useAsksBusinessType } from '@/store/views/prompts'
import { DueNudgeCard } from './DueNudgeCard'
import { type Nudge, NudgeSlot } from './NudgeSlot'
import { useDueNudge } from './useDueNudge'

/** Everything that the home brings up by itself, the most urgent first. */
export function HomeNudges() {
  const due = useDueNudge()
  const asksType = useAsksBusinessType()

  const nudges: Nudge[] = []
  if (due) nudges.push({ key: 'due', card: <DueNudgeCard nudge={due} /> })
  if (asksType) nudges.push({ key: 'type', card: <BusinessTypeCard /> })
  return <NudgeSlot nudges={nudges} />
}

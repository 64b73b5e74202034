/*
 * Asks each source whether it has something to bring up, gathers the cards that apply into one
 * list, and hands that list to the slot, which picks the one on show. The hooks run on every
 * render, whatever they answer, and only the pushes are conditional. Since the slot falls back to
 * the first entry, the order of the pushes is the order of urgency.
 */
import { OwnNumberDownCard, useOwnNumberDown } from '@/features/messaging/ownNumber/OwnNumberDownCard'
import { useWaLinkNudge } from '@/features/messaging/ownNumber/useWaLinkNudge'
import { WaLinkNudgeCard } from '@/features/messaging/ownNumber/WaLinkNudgeCard'
import { useAppUpdate } from '@/features/messaging/update/appUpdate'
import { BusinessTypeCard } from '@/features/onboarding/businessType/BusinessTypeCard'
import { StartHere } from '@/features/onboarding/checklist/StartHere'
import { useChecklist } from '@/features/onboarding/checklist/useChecklist'
import { useWalkthroughOffer } from '@/features/onboarding/walkthroughs/films'
import { WalkthroughOffer } from '@/features/onboarding/walkthroughs/WalkthroughOffer'
import { useWalletNudge } from '@/features/personal/intro/useWalletNudge'
import { WalletNudgeCard } from '@/features/personal/intro/WalletNudgeCard'
import { useAsksBusinessType } from '@/store/views/prompts'
import { AppUpdateCard } from './AppUpdateCard'
import { BackupNudgeCard } from './BackupNudgeCard'
import { DueNudgeCard } from './DueNudgeCard'
import { type Nudge, NudgeSlot } from './NudgeSlot'
import { ServiceNudgeCard } from './ServiceNudgeCard'
import { useBackupNudge } from './useBackupNudge'
import { useDueNudge } from './useDueNudge'
import { useServiceNudge } from './useServiceNudge'

/** Everything that the home brings up by itself, the most urgent first. */
export function HomeNudges() {
  const downNumber = useOwnNumberDown()
  const { verdict } = useAppUpdate()
  const due = useDueNudge()
  const service = useServiceNudge()
  const backup = useBackupNudge()
  const asksType = useAsksBusinessType()
  const hasFirstSteps = useChecklist() !== undefined
  const waLink = useWaLinkNudge()
  const film = useWalkthroughOffer().video
  const wallet = useWalletNudge()

  const nudges: Nudge[] = []
  // The one entry marked as an alarm: the slot moves to it when it turns up, even if another card
  // is on show.
  if (downNumber)
    nudges.push({ key: 'waOwn', isAlarm: true, card: <OwnNumberDownCard number={downNumber} /> })
  // Only an optional update becomes a card; any other verdict adds nothing here.
  if (verdict.kind === 'optional') nudges.push({ key: 'update', card: <AppUpdateCard /> })
  if (due) nudges.push({ key: 'due', card: <DueNudgeCard nudge={due} /> })
  if (service) nudges.push({ key: 'service', card: <ServiceNudgeCard nudge={service} /> })
  if (backup) nudges.push({ key: 'backup', card: <BackupNudgeCard nudge={backup} /> })
  if (asksType) nudges.push({ key: 'type', card: <BusinessTypeCard /> })
  if (hasFirstSteps) nudges.push({ key: 'start', card: <StartHere /> })
  if (waLink.show) nudges.push({ key: 'waLink', card: <WaLinkNudgeCard onDismiss={waLink.dismiss} /> })
  if (film) nudges.push({ key: 'video', card: <WalkthroughOffer /> })
  // The wallet waits until the business type is known and the first steps are gone, so it is never
  // queued beside those two cards.
  if (wallet.show && !asksType && !hasFirstSteps)
    nudges.push({ key: 'wallet', card: <WalletNudgeCard onDismiss={wallet.dismiss} /> })
  // The slot is rendered even with an empty list, which lets it forget its last selection.
  return <NudgeSlot nudges={nudges} />
}

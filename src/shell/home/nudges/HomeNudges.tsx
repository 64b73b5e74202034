import { BusinessTypeCard } from '@/features/onboarding/businessType/BusinessTypeCard'
import { useWalletNudge } from '@/features/personal/intro/useWalletNudge'
import { WalletNudgeCard } from '@/features/personal/intro/WalletNudgeCard'
import { useAsksBusinessType } from '@/store/views/prompts'
import { BackupNudgeCard } from './BackupNudgeCard'
import { DueNudgeCard } from './DueNudgeCard'
import { type Nudge, NudgeSlot } from './NudgeSlot'
import { ServiceNudgeCard } from './ServiceNudgeCard'
import { useBackupNudge } from './useBackupNudge'
import { useDueNudge } from './useDueNudge'
import { useServiceNudge } from './useServiceNudge'

/** Everything that the home brings up by itself, the most urgent first. */
export function HomeNudges() {
  const due = useDueNudge()
  const service = useServiceNudge()
  const backup = useBackupNudge()
  const asksType = useAsksBusinessType()
  const wallet = useWalletNudge()

  const nudges: Nudge[] = []
  if (due) nudges.push({ key: 'due', card: <DueNudgeCard nudge={due} /> })
  if (service) nudges.push({ key: 'service', card: <ServiceNudgeCard nudge={service} /> })
  if (backup) nudges.push({ key: 'backup', card: <BackupNudgeCard nudge={backup} /> })
  if (asksType) nudges.push({ key: 'type', card: <BusinessTypeCard /> })
  else if (wallet.show) nudges.push({ key: 'wallet', card: <WalletNudgeCard onDismiss={wallet.dismiss} /> })
  return <NudgeSlot nudges={nudges} />
}

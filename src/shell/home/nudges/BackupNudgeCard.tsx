/*
 * Turns the backup nudge into a card with the count of changes since the last backup. The first
 * button pushes the backup settings, while putting the card off is left to the nudge's own
 * callback.
 */
import { router } from 'expo-router'

import { counted, NOUNS } from '@/core/values/counted'
import { Muted } from '@/ui/text/Muted'
import { NudgeCard } from './NudgeCard'
import type { BackupNudge } from './useBackupNudge'

export function BackupNudgeCard({ nudge: { changes, later } }: { nudge: BackupNudge }) {
  return (
    <NudgeCard
      icon="shield-check"
      tone="accent"
      title="خذ نسخة احتياطية"
      action="خذها الآن"
      onAction={() => router.push('/settings/backup')}
      onLater={later}
    >
      <Muted size={12.5}>{`${counted(changes, NOUNS.change)} منذ آخر نسخة.`}</Muted>
    </NudgeCard>
  )
}

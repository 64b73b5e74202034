/*
 * Turns an optional update into a nudge that can be acted on or put off, with the version and the
 * notes as its body.
 */
import { storeHint, UPDATE_NOW, UPDATE_TITLE, versionLabel } from '@/core/messaging/appVersion'
import { useAppUpdate } from '@/features/messaging/update/appUpdate'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { NudgeCard } from './NudgeCard'

/** Offers a newer version of the app, which may wait. */
export function AppUpdateCard() {
  const { verdict, later, open } = useAppUpdate()
  // Any other verdict draws nothing here, and info is read after this check because it comes with
  // the optional one.
  if (verdict.kind !== 'optional') return null
  const { info } = verdict
  const version = versionLabel(info)
  return (
    <NudgeCard
      icon="import"
      tone="accent"
      title={UPDATE_TITLE}
      action={UPDATE_NOW}
      onAction={open}
      onLater={later}
      hint={storeHint(info.store)}
    >
      {version !== '' && <Muted size={12.5}>{version}</Muted>}
      {info.notes !== '' && <Text size={13}>{info.notes}</Text>}
    </NudgeCard>
  )
}

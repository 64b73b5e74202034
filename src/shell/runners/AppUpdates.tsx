import { AppUpdateGate } from '@/features/messaging/update/AppUpdateGate'
import { AppUpdateSync } from '@/features/messaging/update/AppUpdateSync'
import { PushSilence } from '@/features/notifications/PushSilence'

/** What a phone does also while nobody is signed in. `shell/start/LateRunners` loads it. */
export function AppUpdates() {
  return (
    <>
      <PushSilence />
      <AppUpdateSync />
      <AppUpdateGate />
    </>
  )
}

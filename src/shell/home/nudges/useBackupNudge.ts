import { notifyOf } from '@/core/settings/notifications'
import { gateFor } from '@/core/team/routeGates'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useDueBackup } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { usePutOff } from './usePutOff'

export type BackupNudge = { readonly changes: number; readonly later: () => void }

/** So many changes that no backup holds. A busy shop has as many again within the hour, so it asks once a day. */
export function useBackupNudge(): BackupNudge | undefined {
  const mayTake = !gateFor('/settings/backup', useCapabilities())
  const { backup: isWanted } = notifyOf({ notify: useSetting('notify') })
  const today = useCurrentDay()
  const { seen, putOff } = usePutOff('backupNudge')
  const changes = useDueBackup(mayTake && isWanted && !seen.includes(today))
  return changes ? { changes, later: () => putOff([today]) } : undefined
}

import { alertKey, type ServiceState } from '@/core/projects/machines/machineService'
import { useCapabilities } from '@/store/team/capabilities'
import { useServiceAlerts } from '@/store/views/machines'
import { usePutOff } from './usePutOff'

export type ServiceNudge = { readonly alerts: readonly ServiceState[]; readonly later: () => void }

/** The machines whose service is due or near. One that is news brings all of them back. */
export function useServiceNudge(): ServiceNudge | undefined {
  const { manageExpenses } = useCapabilities()
  const alerts = useServiceAlerts()
  const { seen, putOff } = usePutOff('serviceNudge')
  const keys = alerts.map(alertKey)
  const isNews = keys.some((key) => !seen.includes(key))
  return manageExpenses && isNews ? { alerts, later: () => putOff(keys) } : undefined
}

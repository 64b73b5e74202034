import { type ServiceState, serviceLine } from '@/core/projects/machines/machineService'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** When a machine's service falls due, louder the nearer it is. */
export function ServiceText({ state, size = 11 }: { state: ServiceState; size?: number }) {
  const { c } = useTheme()
  const tone = { due: c.debt, soon: c.warn, ok: c.muted }[state.state]
  return (
    <Text size={size} bold={state.state !== 'ok'} tone={tone}>
      {serviceLine(state)}
    </Text>
  )
}

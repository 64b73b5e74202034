/** The switch that makes the built-in database unreachable or slow holds for the accounts and the service too. */
import { afterDelayOf, LINE_ADDRESS, type Line, REACHABLE } from '@/platform/local/database/client/line'
import { deviceServer } from '@/platform/local/database/deviceServer'

/** On a slow line it answers only after the line's delay. */
export async function isServerReached(): Promise<boolean> {
  const stored = await deviceServer().perform((documents) => documents.get(LINE_ADDRESS)?.data)
  const line = (stored as Line | undefined) ?? REACHABLE
  await new Promise<void>((resolve) => afterDelayOf(line, resolve))
  return line.state !== 'unreachable'
}

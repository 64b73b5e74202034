/*
 * Draws `SpaceName` with no props and nothing from the address.
 */
import { SpaceName } from '@/features/personal/reports/SpaceName'

export default function PersonalNameRoute() {
  return <SpaceName />
}

/*
 * Serves the till at the `pos` address and passes it nothing.
 */
import { TillScreen } from '@/features/till/screen/TillScreen'

export default function TillRoute() {
  return <TillScreen />
}

/*
 * Draws the till's shift screen, taking nothing from the address.
 */
import { ShiftScreen } from '@/features/till/shift/ShiftScreen'

export default function ShiftRoute() {
  return <ShiftScreen />
}

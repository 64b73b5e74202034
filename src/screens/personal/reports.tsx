/*
 * Draws the personal reports, which get no start from the address.
 */
import { ReportsScreen } from '@/features/personal/reports/ReportsScreen'

export default function PersonalReportsRoute() {
  return <ReportsScreen />
}

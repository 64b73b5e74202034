/*
 * Draws the personal bills, with no parameter read from the address.
 */
import { BillsScreen } from '@/features/personal/bills/BillsScreen'

export default function PersonalBillsRoute() {
  return <BillsScreen />
}

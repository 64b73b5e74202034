/*
 * Gives the router `Expiry`, and takes nothing from the address.
 */
import { Expiry } from '@/features/stock/expiry/Expiry'

export default function ExpiryRoute() {
  return <Expiry />
}

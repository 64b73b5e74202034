/*
 * Draws the list of personal accounts, taking nothing from the address.
 */
import { AccountsList } from '@/features/personal/accounts/AccountsList'

export default function PersonalAccountsRoute() {
  return <AccountsList />
}

/*
 * Spreads the whole address onto the account form, whose own `AccountAddress` type names the
 * parameters.
 */
import { useLocalSearchParams } from 'expo-router'

import { type AccountAddress, AccountFormScreen } from '@/features/personal/accounts/AccountFormScreen'

export default function PersonalAccountFormRoute() {
  return <AccountFormScreen {...useLocalSearchParams<AccountAddress>()} />
}

/*
 * Gives the router `AccountTab` as the page of this tab.
 */
import { AccountTab } from '@/features/account/tab/AccountTab'

export default AccountTab

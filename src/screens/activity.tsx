/*
 * Gives the router `Activity` as the page at this address.
 */
import { Activity } from '@/features/activity/Activity'

export default Activity

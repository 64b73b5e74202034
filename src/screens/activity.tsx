import { Activity } from '@/features/account/activity/Activity'

export default Activity

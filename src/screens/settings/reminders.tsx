export { RemindersScreen as default } from '@/features/settings/reminders/RemindersScreen'

export { CloseAccount as default } from '@/features/account/profile/CloseAccount'

export { PosSettings as default } from '@/features/till/settings/PosSettings'

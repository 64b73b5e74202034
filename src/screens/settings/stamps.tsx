export { Stamps as default } from '@/features/settings/stamps/Stamps'

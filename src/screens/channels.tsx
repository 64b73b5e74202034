export { Channels as default } from '@/features/reports/channels/Channels'

export { Subscriptions as default } from '@/features/memberships/list/Subscriptions'

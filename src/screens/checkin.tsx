export { CheckIn as default } from '@/features/memberships/door/CheckIn'

export { Plans as default } from '@/features/memberships/plans/Plans'

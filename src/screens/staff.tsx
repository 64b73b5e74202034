export { Staff as default } from '@/features/staff/list/Staff'

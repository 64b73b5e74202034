export { MovementsTab as default } from '@/features/sales/list/MovementsTab'

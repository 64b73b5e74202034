export { TrashScreen as default } from '@/features/sales/trash/TrashScreen'

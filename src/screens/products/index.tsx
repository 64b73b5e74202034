export { Products as default } from '@/features/catalogue/list/Products'

export { Promotions as default } from '@/features/catalogue/promotions/Promotions'

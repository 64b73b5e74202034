export { ShopSettings as default } from '@/features/settings/shop/ShopSettings'

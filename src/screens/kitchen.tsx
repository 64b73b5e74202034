export { KitchenPage as default } from '@/features/food/kitchen/KitchenPage'

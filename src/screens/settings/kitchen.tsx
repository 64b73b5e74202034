export { KitchenSettings as default } from '@/features/food/kitchen/settings/KitchenSettings'

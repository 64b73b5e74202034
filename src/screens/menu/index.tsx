export { MenuPage as default } from '@/features/food/menu/list/MenuPage'

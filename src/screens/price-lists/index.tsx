export { PriceLists as default } from '@/features/wholesale/prices/PriceLists'

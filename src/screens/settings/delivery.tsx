export { DeliverySettings as default } from '@/features/food/delivery/settings/DeliverySettings'

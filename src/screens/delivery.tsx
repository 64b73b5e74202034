export { DeliveryBoard as default } from '@/features/food/delivery/board/DeliveryBoard'

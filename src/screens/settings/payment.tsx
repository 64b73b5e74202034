export { PaymentSettings as default } from '@/features/settings/money/PaymentSettings'

export { MoneySettings as default } from '@/features/settings/money/MoneySettings'

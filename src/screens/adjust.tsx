export { Adjustments as default } from '@/features/accounting/adjust/Adjustments'

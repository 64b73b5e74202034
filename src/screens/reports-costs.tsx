export { CostFixes as default } from '@/features/reports/costs/CostFixes'

export { Reports as default } from '@/features/reports/page/Reports'

export { ReportPage as default } from '@/features/reports/page/ReportPage'

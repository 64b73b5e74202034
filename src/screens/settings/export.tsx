export { ExportBooks as default } from '@/features/reports/workbook/ExportBooks'

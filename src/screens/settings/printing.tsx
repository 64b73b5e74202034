export { PrintingSettings as default } from '@/features/settings/printing/PrintingSettings'

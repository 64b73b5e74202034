export { DataScreen as default } from '@/features/imports/backup/DataScreen'

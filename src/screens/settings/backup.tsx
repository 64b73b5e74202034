export { Backup as default } from '@/features/imports/backup/Backup'

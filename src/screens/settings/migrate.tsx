export { MigrateScreen as default } from '@/features/imports/migration/MigrateScreen'

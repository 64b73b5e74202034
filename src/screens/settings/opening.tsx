export { OpeningBalancesScreen as default } from '@/features/imports/migration/OpeningBalancesScreen'

export { SaleTagsScreen as default } from '@/features/settings/tags/SaleTagsScreen'

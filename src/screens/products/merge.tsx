export { MergeScreen as default } from '@/features/catalogue/merge/MergeScreen'

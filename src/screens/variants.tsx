export { VariantsScreen as default } from '@/features/catalogue/styles/variants/VariantsScreen'

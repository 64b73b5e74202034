export { BrandScreen as default } from '@/shell/BrandScreen'

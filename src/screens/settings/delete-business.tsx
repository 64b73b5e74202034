export { DeleteBusiness as default } from '@/features/account/deleteBusiness/DeleteBusiness'

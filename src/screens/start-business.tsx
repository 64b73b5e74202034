export { StartBusiness as default } from '@/features/account/newBusiness/StartBusiness'

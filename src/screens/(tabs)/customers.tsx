export { CustomersTab as default } from '@/features/parties/customers/CustomersTab'

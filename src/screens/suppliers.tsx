export { Suppliers as default } from '@/features/parties/suppliers/Suppliers'

export { Accounting as default } from '@/features/accounting/statements/Accounting'

export { ChartOfAccounts as default } from '@/features/accounting/ledger/ChartOfAccounts'

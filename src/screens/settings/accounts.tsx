export { OwnAccounts as default } from '@/features/accounting/ownAccounts/OwnAccounts'

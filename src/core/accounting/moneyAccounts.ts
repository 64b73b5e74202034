import { ACCOUNT, type AccountNames, accountById, assetAccountFor, BANK_PREFIX } from '@/core/money/chart'
import { type PaymentSettings, visibleMethods } from '@/core/money/paymentMethods'

export type MoneyAccount = { readonly id: string; readonly name: string }

/** The accounts between which the business moves its money: the till and the bank first. */
export function moneyAccounts(
  { paymentMethods, bankAccounts = [] }: PaymentSettings,
  names: AccountNames,
): MoneyAccount[] {
  const ids = new Set<string>([
    ACCOUNT.cash,
    ACCOUNT.bank,
    ...visibleMethods(paymentMethods).flatMap(({ id }) => (id === 'card' ? [] : [assetAccountFor(id)])),
    ...bankAccounts.map(({ id }) => BANK_PREFIX + id),
  ])
  return [...ids].map((id) => ({ id, name: accountById(id, names)?.name ?? id }))
}

/*
 * Picks the icon that stands beside an account, from the most specific rule to the most general.
 * An exact id in the chart wins, then the prefix of a family of accounts, then the kind of the
 * account. Because the last table has an entry for every kind, a lookup always ends with an icon.
 */
import { ACCOUNT, type AccountKind, BANK_PREFIX, EXPENSE_PREFIX, WALLET_PREFIX } from '@/core/money/chart'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

const OF_ACCOUNT = new Map<string, FlatIconName>([
  [ACCOUNT.cash, 'safe-square'],
  [ACCOUNT.bank, 'buildings-2'],
  [ACCOUNT.cardClearing, 'card'],
  [ACCOUNT.cardFee, 'card'],
  [ACCOUNT.receivable, 'users-group-rounded'],
  [ACCOUNT.customerCredit, 'users-group-rounded'],
  [ACCOUNT.customerCustody, 'users-group-rounded'],
  [ACCOUNT.retentionReceivable, 'users-group-rounded'],
  [ACCOUNT.payable, 'shop-2'],
  [ACCOUNT.retentionPayable, 'shop-2'],
  [ACCOUNT.inventory, 'box'],
  [ACCOUNT.inventoryLoss, 'box'],
  [ACCOUNT.projectMaterials, 'box'],
  [ACCOUNT.staffAdvances, 'user-id'],
  [ACCOUNT.salaries, 'user-id'],
  [ACCOUNT.salesTax, 'bill-check'],
  [ACCOUNT.openingEquity, 'crown-star'],
  [ACCOUNT.salesRevenue, 'graph-up'],
  [ACCOUNT.salesReturns, 'undo-left-round'],
  [ACCOUNT.cogs, 'cart-large-minimalistic'],
  [ACCOUNT.cashVariance, 'scale'],
  [ACCOUNT.fxDifference, 'dollar'],
  [ACCOUNT.suspense, 'danger-circle'],
  [ACCOUNT.adjustments, 'pen-new-square'],
  [ACCOUNT.appCommission, 'delivery'],
  [ACCOUNT.appCommissionDue, 'delivery'],
  [ACCOUNT.absorbedCosts, 'hand-money'],
  [ACCOUNT.leaseDeposits, 'home-smile'],
])

/**
 * Families whose ids are made as a prefix plus something of their own, so they can't be listed one
 * by one. The first prefix that fits is taken.
 */
const OF_FAMILY: readonly (readonly [prefix: string, icon: FlatIconName])[] = [
  [BANK_PREFIX, 'buildings-2'],
  [WALLET_PREFIX, 'wallet-money'],
  [EXPENSE_PREFIX, 'bill-list'],
]

const OF_KIND: Record<AccountKind, FlatIconName> = {
  asset: 'archive',
  liability: 'hand-money',
  equity: 'crown-star',
  revenue: 'graph-up',
  expense: 'bill-list',
}

export function accountIcon(accountId: string, kind: AccountKind): FlatIconName {
  // Found before the exact id is looked up, yet used only when that lookup gives nothing.
  const ofFamily = OF_FAMILY.find(([prefix]) => accountId.startsWith(prefix))?.[1]
  return OF_ACCOUNT.get(accountId) ?? ofFamily ?? OF_KIND[kind]
}

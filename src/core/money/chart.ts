/**
 * The chart of accounts: the accounts that every business has, the owner's own, and those that exist
 * because it has bank accounts, payment methods and expense categories. None is stored but the owner's.
 */
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import {
  APP_METHOD_PREFIX,
  type BankAccountEntry,
  bankAccountLabel,
  CUSTODY_METHOD_PREFIX,
  LEASE_DEPOSIT_METHOD,
  type MoneyDirection,
  type PaymentMethodEntry,
  reachesBank,
} from './paymentMethods'

export type AccountKind = 'asset' | 'liability' | 'equity' | 'revenue' | 'expense'

export type ChartAccount = {
  readonly id: string
  readonly code: string
  readonly name: string
  readonly kind: AccountKind
}

/** Display names by the id of a bank account, a payment method or a category. */
export type AccountNames = ReadonlyMap<string, string>

export const BANK_PREFIX = 'bank:'
export const WALLET_PREFIX = 'money:'
export const OWN_PREFIX = 'own:'
export const EXPENSE_PREFIX = 'expense:'

/** The ids of the fixed accounts. */
export const ACCOUNT = {
  cash: 'cash',
  bank: 'bank',
  cardClearing: 'cardClearing',
  receivable: 'receivable',
  retentionReceivable: 'retentionReceivable',
  inventory: 'inventory',
  staffAdvances: 'staffAdvances',
  suspense: 'suspense',
  payable: 'payable',
  retentionPayable: 'retentionPayable',
  salesTax: 'salesTax',
  appCommissionDue: 'appCommissionDue',
  customerCredit: 'customerCredit',
  customerCustody: 'customerCustody',
  // Wears the wallet prefix, so that a payment out of a deposit lands on it like any other.
  leaseDeposits: `${WALLET_PREFIX}${LEASE_DEPOSIT_METHOD}`,
  openingEquity: 'openingEquity',
  salesRevenue: 'salesRevenue',
  salesReturns: 'salesReturns',
  cogs: 'cogs',
  salaries: 'salaries',
  inventoryLoss: 'inventoryLoss',
  projectMaterials: 'projectMaterials',
  cashVariance: 'cashVariance',
  fxDifference: 'fxDifference',
  cardFee: 'cardFee',
  appCommission: 'appCommission',
  adjustments: 'adjustments',
  otherExpense: 'otherExpense',
  absorbedCosts: 'absorbedCosts',
} as const

const OTHER_EXPENSE: ChartAccount = {
  id: ACCOUNT.otherExpense,
  code: '6900',
  name: 'مصروفات أخرى',
  kind: 'expense',
}

/** The fixed accounts in the order in which they are listed, which is not quite that of their codes. */
export const CHART: readonly ChartAccount[] = [
  { id: ACCOUNT.cash, code: '1000', name: 'الخزينة', kind: 'asset' },
  { id: ACCOUNT.bank, code: '1010', name: 'المصرف والبطاقات', kind: 'asset' },
  { id: ACCOUNT.cardClearing, code: '1015', name: 'بطاقات تحت التحصيل', kind: 'asset' },
  { id: ACCOUNT.receivable, code: '1100', name: 'ذمم العملاء', kind: 'asset' },
  { id: ACCOUNT.retentionReceivable, code: '1110', name: 'المبالغ المحجوزة لدى العملاء', kind: 'asset' },
  { id: ACCOUNT.inventory, code: '1200', name: 'المخزون', kind: 'asset' },
  { id: ACCOUNT.staffAdvances, code: '1300', name: 'سلف الموظفين', kind: 'asset' },
  { id: ACCOUNT.suspense, code: '1900', name: 'حساب معلّق', kind: 'asset' },
  { id: ACCOUNT.payable, code: '2000', name: 'ذمم الموردين', kind: 'liability' },
  {
    id: ACCOUNT.retentionPayable,
    code: '2010',
    name: 'المبالغ المحجوزة للمقاولين الفرعيين',
    kind: 'liability',
  },
  { id: ACCOUNT.salesTax, code: '2050', name: 'ضريبة المبيعات المستحقة', kind: 'liability' },
  {
    id: ACCOUNT.appCommissionDue,
    code: '2060',
    name: 'عمولات تطبيقات التوصيل لم تُخصم بعد',
    kind: 'liability',
  },
  { id: ACCOUNT.customerCredit, code: '2100', name: 'دفعات مقدّمة من العملاء', kind: 'liability' },
  { id: ACCOUNT.customerCustody, code: '2110', name: 'عهد العملاء', kind: 'liability' },
  { id: ACCOUNT.leaseDeposits, code: '2120', name: 'تأمينات المستأجرين', kind: 'liability' },
  { id: ACCOUNT.openingEquity, code: '3100', name: 'الأرصدة الافتتاحية', kind: 'equity' },
  { id: ACCOUNT.salesRevenue, code: '4000', name: 'إيرادات المبيعات', kind: 'revenue' },
  { id: ACCOUNT.salesReturns, code: '4100', name: 'مردودات المبيعات', kind: 'revenue' },
  { id: ACCOUNT.cogs, code: '5000', name: 'تكلفة البضاعة المباعة', kind: 'expense' },
  { id: ACCOUNT.salaries, code: '5100', name: 'الرواتب والأجور', kind: 'expense' },
  { id: ACCOUNT.inventoryLoss, code: '5200', name: 'عجز ونقص المخزون', kind: 'expense' },
  { id: ACCOUNT.projectMaterials, code: '5250', name: 'مواد مصروفة للمشاريع', kind: 'expense' },
  { id: ACCOUNT.cashVariance, code: '5500', name: 'عجز وزيادة الصندوق', kind: 'expense' },
  { id: ACCOUNT.fxDifference, code: '5300', name: 'فروق أسعار الصرف', kind: 'expense' },
  { id: ACCOUNT.cardFee, code: '5400', name: 'عمولة البطاقات', kind: 'expense' },
  { id: ACCOUNT.appCommission, code: '5410', name: 'عمولة تطبيقات التوصيل', kind: 'expense' },
  { id: ACCOUNT.adjustments, code: '4900', name: 'تسويات الحسابات', kind: 'revenue' },
  OTHER_EXPENSE,
  { id: ACCOUNT.absorbedCosts, code: '6950', name: 'مصاريف محمّلة على تكلفة المبيعات', kind: 'expense' },
]

/** Their movements tell what goods cost. */
export const COST_ACCOUNTS: ReadonlySet<string> = new Set([
  ACCOUNT.inventory,
  ACCOUNT.cogs,
  ACCOUNT.inventoryLoss,
  ACCOUNT.projectMaterials,
  ACCOUNT.absorbedCosts,
])

const FIXED_BY_ID = new Map(CHART.map((account) => [account.id, account]))

/** The methods whose money stands on a fixed account or a bank account. */
const METHODS_WITHOUT_WALLET = new Set(['cash', 'bank', 'cheque', 'card', LEASE_DEPOSIT_METHOD])

export const EXPENSE_NATURE_LABEL = {
  cost: 'مصروف تشغيلي',
  goods: 'شراء بضاعة',
  'settles-supplier': 'دفعة لمورّد',
} as const

export type ExpenseNature = keyof typeof EXPENSE_NATURE_LABEL

/** Not all money spent is a cost: it may pay off a supplier, or turn into stock. */
export function expenseNature(expense: {
  readonly supplierId?: RecordId
  readonly stockPurchase?: boolean
}): ExpenseNature {
  if (expense.supplierId) return 'settles-supplier'
  return expense.stockPurchase ? 'goods' : 'cost'
}

/** The side on which an account of this kind grows. */
export function normalSide(kind: AccountKind): 'debit' | 'credit' {
  return kind === 'asset' || kind === 'expense' ? 'debit' : 'credit'
}

/** Card takings are not money until they are paid out, and the tenants' deposits are a debt. */
export function holdsMoney(accountId: string): boolean {
  if (accountId === ACCOUNT.cash || accountId === ACCOUNT.bank) return true
  if (accountId === ACCOUNT.leaseDeposits) return false
  return accountId.startsWith(BANK_PREFIX) || accountId.startsWith(WALLET_PREFIX)
}

export function isOwnAccount(accountId: string): boolean {
  return accountId.startsWith(OWN_PREFIX)
}

const derivedCode = (base: string, id: string) => `${base}-${id.slice(0, 6)}`

export function bankAccount(bankAccountId: RecordId, name?: string): ChartAccount {
  return {
    id: BANK_PREFIX + bankAccountId,
    code: derivedCode('1010', bankAccountId),
    name: cleanText(name) ?? 'حساب مصرفي',
    kind: 'asset',
  }
}

/** The account of a method that is neither cash nor bank: a custody, a delivery app's dues, a wallet. */
export function walletAccount(methodId: string, label?: string): ChartAccount {
  const id = WALLET_PREFIX + methodId
  const given = cleanText(label)
  if (methodId.startsWith(CUSTODY_METHOD_PREFIX)) {
    const code = derivedCode('1150', methodId.slice(CUSTODY_METHOD_PREFIX.length))
    const name = given ? `عهد الموظفين: ${given.replace(/^عهدة\s+/, '')}` : 'عهد الموظفين'
    return { id, code, name, kind: 'asset' }
  }
  const name = methodId.startsWith(APP_METHOD_PREFIX)
    ? `مستحقات ${given ?? methodId.slice(APP_METHOD_PREFIX.length)}`
    : (given ?? methodId)
  return { id, code: derivedCode('1030', methodId), name, kind: 'asset' }
}

export function expenseAccount(categoryId: RecordId | undefined, name?: string): ChartAccount {
  if (!categoryId) return OTHER_EXPENSE
  return {
    id: EXPENSE_PREFIX + categoryId,
    code: derivedCode('6000', categoryId),
    name: cleanText(name) ?? OTHER_EXPENSE.name,
    kind: 'expense',
  }
}

/** The fixed accounts and the owner's own. */
export function chartOf(own?: Rows<ChartAccount>): readonly ChartAccount[] {
  return own?.length ? [...CHART, ...own.filter(({ id }) => isOwnAccount(id))] : CHART
}

/** Every account of a business. `categories` are its expense categories. */
export function fullChart(business: {
  readonly own?: Rows<ChartAccount>
  readonly banks?: Rows<BankAccountEntry>
  readonly methods?: Rows<PaymentMethodEntry>
  readonly categories?: Rows<{ readonly id: RecordId; readonly name: string }>
}): ChartAccount[] {
  const { own, banks = [], methods = [], categories = [] } = business
  return [
    ...chartOf(own),
    ...banks.map((bank) => bankAccount(bank.id, bankAccountLabel(bank))),
    ...methods
      .filter(({ id }) => !METHODS_WITHOUT_WALLET.has(id))
      .map(({ id, label }) => walletAccount(id, label)),
    ...categories.map(({ id, name }) => expenseAccount(id, name)),
  ]
}

const DERIVED_ACCOUNTS = [
  [BANK_PREFIX, bankAccount],
  [WALLET_PREFIX, walletAccount],
  [EXPENSE_PREFIX, expenseAccount],
] as const

/** The account behind an id, or null where the chart has none. */
export function accountById(
  accountId: string,
  names?: AccountNames,
  own?: Rows<ChartAccount>,
): ChartAccount | null {
  const fixed = FIXED_BY_ID.get(accountId)
  if (fixed) return fixed
  if (isOwnAccount(accountId)) return own?.find(({ id }) => id === accountId) ?? null

  for (const [prefix, accountOf] of DERIVED_ACCOUNTS) {
    if (!accountId.startsWith(prefix)) continue
    const id = accountId.slice(prefix.length)
    return accountOf(id, names?.get(id))
  }
  return null
}

/** The account in which a payment lands, or from which it leaves. */
export function assetAccountFor(
  methodId: string | undefined,
  bankAccountId?: RecordId,
  direction: MoneyDirection = 'in',
): string {
  if (!methodId || methodId === 'cash') return ACCOUNT.cash
  if (methodId === 'card' && direction === 'in') return ACCOUNT.cardClearing
  if (reachesBank(methodId, direction)) return bankAccountId ? BANK_PREFIX + bankAccountId : ACCOUNT.bank
  return WALLET_PREFIX + methodId
}

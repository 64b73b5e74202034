/**
 * Staff custodies: cash handed to an engineer, who spends it for the business and accounts for it.
 * A custody stores no balance. It has a hidden payment method of its own: feeding it is a transfer into
 * that method's account, a return is one out of it, and a spend is an expense paid with it.
 */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { WALLET_PREFIX } from '@/core/money/chart'
import { CUSTODY_METHOD_PREFIX, type PaymentMethodEntry } from '@/core/money/paymentMethods'
import type { MoneyTransfer } from '@/core/money/transfer'
import { addTo, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import {
  type Attribution,
  cleanText,
  type RecordId,
  type StoredRecord,
  withoutAbsent,
} from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { compareNames, compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'

export type StaffCustody = StoredRecord & {
  /** Its payment method; never changed. */
  readonly methodId: string
  readonly holderName: string
  /** Absent for a holder who is no member of the team. */
  readonly holderUid?: string
  readonly employeeId?: RecordId
  /** The holder's role, as vouchers print it. */
  readonly title?: string
  /** A feed that passes it is warned of, never refused. */
  readonly limit?: MoneyAmount
  readonly note?: string
  readonly openedAt: IsoDay
  readonly closedAt?: IsoDay
}

export const CUSTODY_LINE_LABEL = {
  feed: 'تغذية العهدة',
  spend: 'صرف من العهدة',
  return: 'إرجاع للشركة',
} as const

export type CustodyLineKind = keyof typeof CUSTODY_LINE_LABEL

type CustodyMove = Pick<Attribution, 'createdAt' | 'createdBy' | 'createdByName'> & {
  /** Of the transfer or the expense. */
  readonly id: RecordId
  readonly kind: CustodyLineKind
  readonly source: 'transfer' | 'expense'
  readonly date: IsoDay
  readonly amount: MoneyAmount
  readonly note?: string
  /** As its voucher shows it. */
  readonly payoutNumber?: string
  /** Of a feed or a return: the transfer's other account. */
  readonly counterpart?: string
  /** Of a spend, like `categoryId`. */
  readonly projectId?: RecordId
  readonly categoryId?: RecordId
}

/** A move with the balance after it. */
export type CustodyLine = CustodyMove & { readonly balance: MoneyAmount }

export type CustodyTotals = {
  readonly fed: MoneyAmount
  readonly spent: MoneyAmount
  readonly returned: MoneyAmount
}

export type CustodyFigures = CustodyTotals & {
  /** Negative where the holder has paid out of his own pocket. */
  readonly balance: MoneyAmount
  /** Oldest first. */
  readonly lines: readonly CustodyLine[]
  /** What was spent on no project stands under the empty text. */
  readonly byProject: ReadonlyMap<RecordId, MoneyAmount>
  readonly lastOn?: IsoDay
}

export function custodyMethodId(custodyId: RecordId): string {
  return CUSTODY_METHOD_PREFIX + custodyId
}

export function isCustodyMethod(methodId: string | undefined): boolean {
  return methodId?.startsWith(CUSTODY_METHOD_PREFIX) ?? false
}

export function custodyAccount(methodId: string): string {
  return WALLET_PREFIX + methodId
}

/** The id of the custody whose money stands on an account; nothing for any other account. */
export function custodyOnAccount(accountId: string): RecordId | undefined {
  const start = custodyAccount(CUSTODY_METHOD_PREFIX)
  return accountId.startsWith(start) ? accountId.slice(start.length) : undefined
}

export function custodyLabel(holderName: string | undefined): string {
  return `عهدة ${cleanText(holderName) ?? 'موظف'}`
}

export function custodyMethodDef(custody: Pick<StaffCustody, 'methodId' | 'holderName'>): PaymentMethodEntry {
  return { id: custody.methodId, label: custodyLabel(custody.holderName), hidden: true }
}

/** The custody that a member has in use; failing that, his first closed one. */
export function custodyOf(custodies: Rows<StaffCustody>, holderUid: string | undefined): StaffCustody | null {
  if (!holderUid) return null
  const held = (custodies ?? NO_ROWS).filter((custody) => custody.holderUid === holderUid)
  return held.find(({ closedAt }) => !closedAt) ?? held[0] ?? null
}

/** Open ones first, then by the holder's name. */
export function sortCustodies(custodies: Rows<StaffCustody>): StaffCustody[] {
  const rank = ({ closedAt }: StaffCustody) => (closedAt ? 1 : 0)
  return [...(custodies ?? NO_ROWS)].sort(
    (a, b) => rank(a) - rank(b) || compareNames(a.holderName, b.holderName),
  )
}

function voucherOf(record: MoneyTransfer | Expense) {
  const { id, date, amount, note, payoutNumber: serial, series, createdAt, createdBy, createdByName } = record
  const payoutNumber = serial ? numberInSeries(serial, series) : undefined
  return { id, date, amount, note, payoutNumber, createdAt, createdBy, createdByName }
}

function transferMove(transfer: MoneyTransfer, account: string): CustodyMove {
  const side =
    transfer.to === account
      ? ({ kind: 'feed', counterpart: transfer.from } as const)
      : ({ kind: 'return', counterpart: transfer.to } as const)
  return { ...voucherOf(transfer), ...side, source: 'transfer' }
}

function spendMove(expense: Expense): CustodyMove {
  const { projectId, categoryId } = expense
  return { ...voucherOf(expense), kind: 'spend', source: 'expense', projectId, categoryId }
}

type MoneyLists = Pick<Books, 'transfers' | 'expenses'>

const expensesByMethod = groupedBy(({ method }: Expense) => method)

function movesOf(methodId: string, { transfers = NO_ROWS, expenses }: MoneyLists): CustodyMove[] {
  const account = custodyAccount(methodId)
  const crossing = transfers.filter(({ from, to }) => from !== to && (from === account || to === account))
  const spends = expensesByMethod(expenses).get(methodId) ?? NO_ROWS
  return [...crossing.map((transfer) => transferMove(transfer, account)), ...spends.map(spendMove)]
    .filter(({ amount }) => amount > 0)
    .sort((a, b) => compareText(a.date, b.date) || compareText(a.createdAt, b.createdAt))
}

export function custodyTotals(lines: readonly CustodyLine[]): CustodyTotals {
  const totalOf = (kind: CustodyLineKind) => sumOf(lines, (line) => (line.kind === kind ? line.amount : 0))
  return { fed: totalOf('feed'), spent: totalOf('spend'), returned: totalOf('return') }
}

/** The statement of a custody, up to and including the day `to` where one is given. */
export function custodyFigures(
  custody: Pick<StaffCustody, 'methodId'>,
  money: MoneyLists,
  { to }: { readonly to?: IsoDay } = {},
): CustodyFigures {
  const lines: CustodyLine[] = []
  const byProject = new Map<RecordId, MoneyAmount>()
  let balance = 0
  for (const move of movesOf(custody.methodId, money)) {
    if (!isInWindow(move.date, { to })) break
    balance += move.kind === 'feed' ? move.amount : -move.amount
    lines.push(withoutAbsent({ ...move, balance }))
    if (move.kind === 'spend') addTo(byProject, move.projectId ?? '', move.amount)
  }
  return withoutAbsent({ ...custodyTotals(lines), balance, lines, byProject, lastOn: lines.at(-1)?.date })
}

/** Which way the balance runs, as it is said of the holder. */
export function custodyBalanceWord(balance: MoneyAmount): string {
  if (balance === 0) return 'لا شيء في العهدة'
  return balance > 0 ? 'في عهدته' : 'له على الشركة'
}

/** The balance as it is said of the holder. */
export function custodyBalanceLine(balance: MoneyAmount, decimals = 3): string {
  const word = custodyBalanceWord(balance)
  return balance === 0 ? word : `${word} ${formatMoney(Math.abs(balance), decimals)}`
}

/** The balance as it is said to him. */
export function myCustodyLine(balance: MoneyAmount, decimals = 3): string {
  if (balance === 0) return 'لا شيء في عهدتك'
  return `${balance > 0 ? 'في عهدتك' : 'لك على الشركة'} ${formatMoney(Math.abs(balance), decimals)}`
}

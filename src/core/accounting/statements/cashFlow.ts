/** Where the money came from and where it went, read from the other side of every entry that moves some. */

import {
  type Journal,
  type JournalEntry,
  type JournalLine,
  netDebit,
  OPENING_ENTRY_ID,
} from '@/core/accounting/journal/journalEntry'
import { ACCOUNT, type AccountKind, holdsMoney, isOwnAccount } from '@/core/money/chart'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

const GROUP_LABEL = {
  customers: 'من العملاء',
  suppliers: 'للمورّدين والبضاعة',
  staff: 'الرواتب والسلف',
  partner: 'الشريك',
  cardFee: 'رسوم البطاقات',
  other: 'أخرى',
} as const

/** The group "expense" has one row for each of its accounts. */
export type FlowGroup = keyof typeof GROUP_LABEL | 'expense'

export type FlowRow = {
  /** The group, or the id of the expense account. */
  readonly key: string
  readonly label: string
  /** Above zero for money in. */
  readonly amount: MoneyAmount
  readonly accountId?: string
}

export type CashFlow = {
  readonly opening: MoneyAmount
  readonly inflows: readonly FlowRow[]
  readonly outflows: readonly FlowRow[]
  readonly financing: readonly FlowRow[]
  readonly net: MoneyAmount
  readonly closing: MoneyAmount
}

const GROUP_OF_ACCOUNT = new Map<string, FlowGroup>([
  [ACCOUNT.receivable, 'customers'],
  [ACCOUNT.salesRevenue, 'customers'],
  [ACCOUNT.salesReturns, 'customers'],
  [ACCOUNT.customerCredit, 'customers'],
  [ACCOUNT.customerCustody, 'customers'],
  [ACCOUNT.salesTax, 'customers'],
  [ACCOUNT.cardClearing, 'customers'],
  [ACCOUNT.payable, 'suppliers'],
  [ACCOUNT.inventory, 'suppliers'],
  [ACCOUNT.cardFee, 'cardFee'],
  [ACCOUNT.openingEquity, 'partner'],
  [ACCOUNT.salaries, 'staff'],
  [ACCOUNT.staffAdvances, 'staff'],
  [ACCOUNT.cogs, 'other'],
])

export function flowGroup(accountId: string, kind: AccountKind): FlowGroup {
  const group = GROUP_OF_ACCOUNT.get(accountId)
  if (group) return group
  if (isOwnAccount(accountId) || kind === 'equity') return 'partner'
  return kind === 'expense' ? 'expense' : 'other'
}

const isMoneyLine = (line: JournalLine) => holdsMoney(line.accountId)

/** The goods on the shelves when the books began were the owner's own, and never money. */
function moneyBehind({ id, lines }: JournalEntry, line: JournalLine): MoneyAmount {
  if (id !== OPENING_ENTRY_ID) return -netDebit(line)
  return line.accountId === ACCOUNT.openingEquity ? sumOf(lines.filter(isMoneyLine), netDebit) : 0
}

/** What the lines of one account brought in, as a row of its group. */
function flowOf({ accountId, accountName, kind }: JournalLine, amount: MoneyAmount): FlowRow {
  const group = flowGroup(accountId, kind)
  if (group === 'expense') return { key: accountId, label: accountName, amount, accountId }
  return { key: group, label: GROUP_LABEL[group], amount }
}

export function cashFlow(journal: Journal, from?: IsoDay, to?: IsoDay): CashFlow {
  let opening = 0
  const brought = new Map<string, { readonly line: JournalLine; amount: MoneyAmount }>()
  for (const entry of journal) {
    const { date, lines } = entry
    if ((to && date > to) || !lines.some(isMoneyLine)) continue
    if (from && date < from) {
      opening += sumOf(lines.filter(isMoneyLine), netDebit)
      continue
    }
    for (const line of lines) {
      if (isMoneyLine(line)) continue
      const amount = moneyBehind(entry, line)
      const soFar = brought.get(line.accountId)
      if (soFar) soFar.amount += amount
      else brought.set(line.accountId, { line, amount })
    }
  }

  const flows = new Map<string, FlowRow>()
  for (const { line, amount } of brought.values()) {
    const flow = flowOf(line, amount)
    flows.set(flow.key, { ...flow, amount: flow.amount + (flows.get(flow.key)?.amount ?? 0) })
  }

  const rows = [...flows.values()].filter((row) => row.amount !== 0)
  const rowsOf = (...groups: FlowGroup[]) =>
    groups.flatMap((group) => rows.filter((row) => row.key === group))
  const expenses = rows.filter((row) => row.accountId).sort((a, b) => Math.abs(b.amount) - Math.abs(a.amount))
  const net = sumOf(rows, (row) => row.amount)
  return {
    opening,
    inflows: rowsOf('customers'),
    outflows: [...rowsOf('suppliers'), ...expenses, ...rowsOf('staff', 'cardFee', 'other')],
    financing: rowsOf('partner'),
    net,
    closing: opening + net,
  }
}

/** A row counts by its sign, not by its section: a month of refunds is an outflow. */
export function flowHeadline({ inflows, outflows, financing }: CashFlow): {
  inflow: MoneyAmount
  outflow: MoneyAmount
  partner: MoneyAmount
} {
  const trade = [...inflows, ...outflows]
  return {
    inflow: sumOf(trade, (row) => Math.max(0, row.amount)),
    outflow: sumOf(trade, (row) => Math.max(0, -row.amount)),
    partner: sumOf(financing, (row) => row.amount),
  }
}

/** The papers of a custody: the voucher of one feed or return, and the statement of all its moves. */
import type { Books } from '@/core/books'
import { type AccountNames, accountById } from '@/core/money/chart'
import { byId } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import {
  CUSTODY_LINE_LABEL,
  type CustodyLine,
  type CustodyLineKind,
  type CustodyTotals,
  custodyAccount,
  custodyFigures,
} from './custody'

export type CustodyInputs = Pick<
  Books,
  'staffCustodies' | 'transfers' | 'expenses' | 'projects' | 'categories'
> & {
  /** What the payment methods and the bank accounts are called, by id. */
  readonly names: AccountNames
}

/**
 * `kind` leaves out spends: they come from expenses, and a voucher is made for a transfer.
 */
export type CustodyVoucherView = {
  readonly transferId: RecordId
  readonly kind: 'feed' | 'return'
  readonly number?: string
  readonly date: IsoDay
  readonly holderName: string
  readonly title?: string
  readonly amount: MoneyAmount
  /** Where a feed came from, or where a return went. */
  readonly account: string
  readonly note?: string
  /** The balance as it was then. */
  readonly before: MoneyAmount
  readonly after: MoneyAmount
}

/**
 * One of `received` and `paid` is zero in a row, as seen from the custody: a feed is received,
 * while a spend and a return are both paid.
 */
export type CustodyStatementRow = {
  /** Of the transfer or the expense. */
  readonly id: RecordId
  readonly date: IsoDay
  readonly kind: CustodyLineKind
  readonly label: string
  readonly project?: string
  readonly received: MoneyAmount
  readonly paid: MoneyAmount
  /** Below zero where the holder has paid out of his own pocket. */
  readonly balance: MoneyAmount
  readonly number?: string
}

export type CustodyStatementView = CustodyTotals & {
  readonly custodyId: RecordId
  readonly holderName: string
  readonly title?: string
  readonly openedAt: IsoDay
  /** Absent for everything to date. */
  readonly to?: IsoDay
  readonly lines: readonly CustodyStatementRow[]
  readonly balance: MoneyAmount
  /** The largest first. */
  readonly byProject: readonly { readonly name: string; readonly amount: MoneyAmount }[]
}

/**
 * The titles speak from the company's side, the reverse of a statement row: a feed is money it
 * pays out, and a return is money it takes in.
 */
export function custodyVoucherTitle(kind: CustodyVoucherView['kind']): string {
  return kind === 'feed' ? 'سند صرف عهدة' : 'سند استلام من عهدة'
}

/** Null where no custody owns the transfer. */
export function custodyVoucherView(transferId: RecordId, inputs: CustodyInputs): CustodyVoucherView | null {
  const transfer = byId(inputs.transfers).get(transferId)
  if (!transfer) return null
  const { custodyId, from, to } = transfer
  // A custody named on the transfer decides alone: if it is not in the list the result is null,
  // with no second try by account. Without a name, the owner is the first custody whose account
  // stands on either side of the transfer.
  const custody = custodyId
    ? byId(inputs.staffCustodies).get(custodyId)
    : inputs.staffCustodies?.find(({ methodId }) => [from, to].includes(custodyAccount(methodId)))
  if (!custody) return null

  // No end day is passed, so the balances count the earlier moves however old they are.
  const { lines } = custodyFigures(custody, inputs)
  // Transfers and expenses share these lines but come from separate lists, so the id is matched
  // together with its source.
  const at = lines.findIndex(({ id, source }) => id === transferId && source === 'transfer')
  const line = lines[at]
  // A transfer that is not found gives index -1, and `lines[-1]` is undefined, so it ends here
  // too. Ruling out spends also narrows `kind` to the two that a voucher allows.
  if (!line || line.kind === 'spend') return null

  // The side that is not the custody: a feed of 1,000 from `bank:b1` shows the bank, and a return
  // shows where the money went.
  const account = line.kind === 'feed' ? from : to
  // `before` is the balance of the line just above, or 0 when this is the custody's first move.
  // With 300 left, a return of 200 gives 300 before and 100 after.
  return withoutAbsent<CustodyVoucherView>({
    transferId,
    kind: line.kind,
    number: line.payoutNumber,
    date: transfer.date,
    holderName: custody.holderName,
    title: cleanText(custody.title),
    amount: transfer.amount,
    account: accountById(account, inputs.names)?.name ?? account,
    note: cleanText(transfer.note),
    before: lines[at - 1]?.balance ?? 0,
    after: line.balance,
  })
}

function rowOf(line: CustodyLine, { projects, categories }: CustodyInputs): CustodyStatementRow {
  const { id, date, kind, amount, balance, payoutNumber, note, projectId = '', categoryId = '' } = line
  // What the holder wrote comes before the category's name. This is used for spends alone; a feed
  // or a return keeps its fixed label even when it has a note.
  const spentOn = cleanText(note) ?? byId(categories).get(categoryId)?.name
  return withoutAbsent({
    id,
    date,
    kind,
    label: (kind === 'spend' && spentOn) || CUSTODY_LINE_LABEL[kind],
    project: byId(projects).get(projectId)?.name,
    received: kind === 'feed' ? amount : 0,
    paid: kind === 'feed' ? 0 : amount,
    balance,
    number: payoutNumber,
  })
}

export function custodyStatementView(
  custodyId: RecordId,
  inputs: CustodyInputs,
  { to }: { readonly to?: IsoDay } = {},
): CustodyStatementView | null {
  const custody = byId(inputs.staffCustodies).get(custodyId)
  if (!custody) return null
  // The end day is applied inside the figures, so the lines, the totals, the balance and the split
  // by project all stop at the same day.
  const { lines, fed, spent, returned, balance, byProject } = custodyFigures(custody, inputs, { to })
  const projects = byId(inputs.projects)
  // Money spent on a project that no longer exists is kept apart from money spent on none. A row
  // of the statement has no such name and simply leaves its project out.
  const nameOf = (id: RecordId) => (id ? (projects.get(id)?.name ?? 'مشروع محذوف') : 'بدون مشروع')
  // The split is copied into a new array before it is sorted, so the figures it came from keep
  // their order.
  return withoutAbsent<CustodyStatementView>({
    custodyId,
    holderName: custody.holderName,
    title: cleanText(custody.title),
    openedAt: custody.openedAt,
    to,
    lines: lines.map((line) => rowOf(line, inputs)),
    fed,
    spent,
    returned,
    balance,
    byProject: Array.from(byProject, ([id, amount]) => ({ name: nameOf(id), amount })).sort(
      (a, b) => b.amount - a.amount,
    ),
  })
}

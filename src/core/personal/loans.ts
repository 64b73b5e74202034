/**
 * Loans to and from people. None is stored: each follows from the debt records, so that deleting a repayment
 * opens its loan again. Records that name no loan count too, each sum lent as a loan of its own, and money
 * that came back without one settles the oldest.
 */
import { groupBy, perList, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { daysBetween, formatDay, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { daysInWords } from './daysInWords'
import { debtLine, debtRecords, personKey } from './debts'
import { earlierFirst, type PersonalTxn, type PfTxnKind } from './transactions'

/** "lent": the person owes the user. "borrowed": the user owes him. */
export type LoanSide = 'lent' | 'borrowed'

export const LOAN_STATUS_LABEL = {
  open: 'لم يُسدَّد منها شيء',
  partly: 'سُدّد جزء منها',
  settled: 'سُدّدت',
} as const

export type LoanStatus = keyof typeof LOAN_STATUS_LABEL

export type LoanEntry = {
  readonly txn: PersonalTxn
  /** A leg is money that was lent: there is one for each account it came from. */
  readonly role: 'leg' | 'repayment'
  /** In the loan's currency. */
  readonly amount: MoneyAmount
}

export type PersonalLoan = {
  readonly id: RecordId
  readonly key: string
  /** As the latest leg writes him. */
  readonly person: string
  readonly side: LoanSide
  readonly currency: string
  readonly principal: MoneyAmount
  readonly repaid: MoneyAmount
  readonly left: MoneyAmount
  /** The day of its first leg. */
  readonly start: IsoDay
  readonly status: LoanStatus
  readonly overdue: boolean
  /** Its records name no loan. */
  readonly implicit: boolean
  /** Made of what somebody paid beyond his debt. */
  readonly overflow?: true
  /** Oldest first. */
  readonly entries: readonly LoanEntry[]
  readonly note?: string
  readonly dueOn?: IsoDay
  /** Only on a settled loan. */
  readonly settledOn?: IsoDay
}

type Mutable<Fields> = { -readonly [Field in keyof Fields]: Fields[Field] }
type Draft = Omit<Mutable<PersonalLoan>, 'status' | 'overdue' | 'entries'> & { readonly entries: LoanEntry[] }

/** A debt record with all that decides which loan it belongs to. */
type Debt = Pick<PersonalLoan, 'key' | 'side' | 'currency'> & {
  readonly txn: PersonalTxn
  readonly amount: MoneyAmount
}

export function opensLoan(kind: PfTxnKind): boolean {
  return kind === 'lend' || kind === 'borrow'
}

export function loanSideOf(kind: PfTxnKind): LoanSide {
  return kind === 'lend' || kind === 'collect' ? 'lent' : 'borrowed'
}

/** A record that names no loan is one by itself. */
export function isOfLoan(loanId: RecordId): (txn: PersonalTxn) => boolean {
  return (txn) => (txn.loanId ?? txn.id) === loanId
}

/** One record is all there is of the loan, which is counted in the very money that was given. */
export function isWholeLoan(txn: PersonalTxn, txns: Rows<PersonalTxn>): boolean {
  if (!opensLoan(txn.kind) || txn.loanCurrency) return false
  const isOwn = isOfLoan(txn.loanId ?? txn.id)
  return !txns?.some((other) => other.id !== txn.id && isOwn(other))
}

/** Not so for what somebody paid beyond his debt, and for a record that its loan does not take. */
export function isOpenedByRecord({ id, entries }: Pick<PersonalLoan, 'id' | 'entries'>): boolean {
  return entries.some(({ role, txn }) => role === 'leg' && isOfLoan(id)(txn))
}

function debtOf(txn: PersonalTxn): Debt {
  const { currency, amount } = debtLine(txn)
  return { txn, key: personKey(txn.person), side: loanSideOf(txn.kind), currency, amount: Math.abs(amount) }
}

function isOfSame(
  loan: Draft | undefined,
  { key, side, currency }: Omit<Debt, 'txn' | 'amount'>,
): loan is Draft {
  return loan?.key === key && loan.side === side && loan.currency === currency
}

/** By start day. */
export function loansOf(txns: Rows<PersonalTxn>, today: IsoDay): PersonalLoan[] {
  const isLate = ({ left, dueOn }: PersonalLoan) => left > 0 && dueOn !== undefined && dueOn < today
  return loansFrom(debtRecords(txns)).map((loan) => (isLate(loan) ? { ...loan, overdue: true } : loan))
}

/** None of them is overdue yet: that depends on today. */
const loansFrom = perList((records: readonly PersonalTxn[]): PersonalLoan[] => {
  const debts = records.filter(({ amount }) => amount > 0).map(debtOf)

  const loans = new Map<RecordId, Draft>()
  for (const debt of debts) if (opensLoan(debt.txn.kind)) addLeg(loans, debt)

  // All that names its loan goes first: whose money settles which loan must not hang on what came without a name.
  const unlinked: Debt[] = []
  for (const debt of debts) {
    if (opensLoan(debt.txn.kind)) continue
    const linked = loans.get(debt.txn.loanId ?? '')
    const amount = isOfSame(linked, debt) ? settle(linked, debt) : debt.amount
    if (amount > 0) unlinked.push({ ...debt, amount })
  }
  settleOldestFirst(loans, behindWhatTheyName(unlinked))

  return [...loans.values()].map(finished).sort((a, b) => compareText(a.start, b.start))
})

function addLeg(loans: Map<RecordId, Draft>, { txn, key, side, currency, amount }: Debt): void {
  const named = txn.loanId ?? txn.id
  const taken = loans.get(named)
  const id = taken && !isOfSame(taken, { key, side, currency }) ? `${named}~${txn.id}` : named

  const loan: Draft = loans.get(id) ?? {
    ...{ id, key, side, currency, person: '', principal: 0, repaid: 0, left: 0 },
    ...{ start: txn.on, implicit: !txn.loanId, entries: [] },
  }
  loan.principal += amount
  loan.left += amount
  loan.person = txn.person?.trim() ?? ''
  loan.dueOn = txn.loanDue ?? loan.dueOn
  loan.note ??= cleanText(txn.note)
  loan.entries.push({ txn, role: 'leg', amount })
  loans.set(id, loan)
}

/** Gives what the loan does not take. */
function settle(loan: Draft, { txn, amount }: Pick<Debt, 'txn' | 'amount'>): MoneyAmount {
  const part = Math.min(amount, loan.left)
  if (part <= 0) return amount
  loan.repaid += part
  loan.left -= part
  loan.entries.push({ txn, role: 'repayment', amount: part })
  if (loan.left === 0) loan.settledOn = txn.on
  return amount - part
}

const accountKey = ({ key, side, currency }: Omit<Debt, 'txn' | 'amount'>) => `${side} ${currency} ${key}`

const overflowId = ({ id }: PersonalTxn): RecordId => `${id}~over`

/** Whatever their times say, money comes after the payment by which the debt that it names was turned round. */
function behindWhatTheyName(repayments: readonly Debt[]): Debt[] {
  const turned = new Map(repayments.map(({ txn }, place) => [overflowId(txn), place + 0.5]))
  return repayments
    .map((debt, place) => ({ debt, place: Math.max(place, turned.get(debt.txn.loanId ?? '') ?? 0) }))
    .sort((a, b) => a.place - b.place)
    .map(({ debt }) => debt)
}

/** Each repayment settles the loans that stood on its day. What is then left turns the debt round. */
function settleOldestFirst(loans: Map<RecordId, Draft>, repayments: readonly Debt[]): void {
  const open = groupBy(loans.values(), accountKey)
  for (const debt of repayments) {
    const own = open.get(accountKey(debt)) ?? []
    let { amount } = debt
    // A debt that was turned round stands only now, and may be the very one that is paid.
    const named = loans.get(debt.txn.loanId ?? '')
    if (isOfSame(named, debt)) amount = settle(named, { txn: debt.txn, amount })
    for (const loan of own) {
      if (amount <= 0) break
      if (loan.start <= debt.txn.on) amount = settle(loan, { txn: debt.txn, amount })
    }
    // Of a debt of many years only the end is still open.
    while (own[0]?.left === 0) own.shift()
    if (amount <= 0) continue

    const over = overflowOf(debt, amount)
    // What had come back of it may have been edited into a loan, which goes on naming it.
    if (loans.has(over.id)) over.id += '~'
    loans.set(over.id, over)
    const others = open.get(accountKey(over))
    if (others) others.push(over)
    else open.set(accountKey(over), [over])
  }
}

function overflowOf({ txn, key, side, currency }: Debt, amount: MoneyAmount): Draft {
  return {
    id: overflowId(txn),
    key,
    person: txn.person?.trim() ?? '',
    side: side === 'lent' ? 'borrowed' : 'lent',
    currency,
    principal: amount,
    repaid: 0,
    left: amount,
    start: txn.on,
    implicit: true,
    overflow: true,
    entries: [{ txn, role: 'leg', amount }],
  }
}

function finished(loan: Draft): PersonalLoan {
  const { left, repaid, settledOn } = loan
  const partly = repaid > 0 ? 'partly' : 'open'
  return withoutAbsent({
    ...loan,
    status: left === 0 ? 'settled' : partly,
    overdue: false,
    entries: loan.entries.sort((a, b) => earlierFirst(a.txn, b.txn)),
    settledOn: left === 0 ? settledOn : undefined,
  })
}

/**
 * All that goes with a loan when it is deleted: the records that name it, and what came back of it alone without
 * naming it. If that stayed, the user would seem to owe it.
 */
export function recordsOfLoan(id: RecordId, txns: Rows<PersonalTxn>): PersonalTxn[] {
  const entries = loansFrom(debtRecords(txns)).find((loan) => loan.id === id)?.entries ?? []
  const cameBack = new Set(
    entries.flatMap(({ txn, role, amount }) =>
      role === 'repayment' && !txn.loanId && amount === debtOf(txn).amount ? txn.id : [],
    ),
  )
  const isOwn = isOfLoan(id)
  return (txns ?? []).filter((txn) => isOwn(txn) || cameBack.has(txn.id))
}

/** The open ones as given, and the settled ones, the latest first. */
export function personLoans(
  loans: readonly PersonalLoan[],
  key: string,
): { readonly open: PersonalLoan[]; readonly settled: PersonalLoan[] } {
  const own = loans.filter((loan) => loan.key === key)
  const closedOn = ({ settledOn, start }: PersonalLoan) => settledOn ?? start
  return {
    open: own.filter(({ left }) => left > 0),
    settled: own.filter(({ left }) => left === 0).sort((a, b) => compareText(closedOn(b), closedOn(a))),
  }
}

/** By currency: what is owed to the user, less what he owes. One that comes to nothing is left out. */
export function loanOwes(loans: readonly PersonalLoan[]): Map<string, MoneyAmount> {
  const owes = new Map<string, MoneyAmount>()
  for (const { side, currency, left } of loans) {
    const sum = (owes.get(currency) ?? 0) + (side === 'lent' ? left : -left)
    if (sum === 0) owes.delete(currency)
    else owes.set(currency, sum)
  }
  return owes
}

/** Empty for a loan without a due day, and for a settled one. */
export function loanDueWords({ dueOn, left }: Pick<PersonalLoan, 'dueOn' | 'left'>, today: IsoDay): string {
  if (!dueOn || left <= 0) return ''
  const days = daysBetween(today, dueOn)
  if (days === 0) return 'تستحق اليوم'
  if (days === 1) return 'تستحق غدًا'
  return days < 0 ? `متأخرة ${daysInWords(-days)}` : `تستحق بعد ${daysInWords(days)}`
}

export function loanTitle({ note, side, start }: Pick<PersonalLoan, 'note' | 'side' | 'start'>): string {
  const date = formatDay(start)
  if (note) return `${note} (${date})`
  return side === 'lent' ? `سلفة أعطيتها ${date}` : `سلفة أخذتها ${date}`
}

/**
 * What stands in a customer's favour covers his oldest debts first. How old a debt is, whether it is late, and what a
 * sale still asks for: all of them are told from here.
 */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { type Dated, oldestFirst, type RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { BILLED_BY_TERMS, type InvoiceRecord } from '@/core/sales/invoice'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { documentBalance } from './balances'
import { type FreedMoney, type SpentSince, type Taking, takenFrom } from './freedMoney'
import { firstWrittenFirst, type PartyEntry, type Written } from './partyEntry'

export type OwedDocument = Pick<
  DerivedInvoice,
  'id' | 'type' | 'customerId' | 'customerName' | 'date' | 'createdAt' | 'dueDate' | 'total' | 'paid'
> &
  Partial<Pick<DueInvoice, 'projectId' | 'source' | 'due' | 'adjusted' | 'bounced'>>

/** Whoever gives no kind has neither money on account nor adjustments to tell apart. */
export type OwedEntry = Pick<PartyEntry, 'party' | 'partyId' | 'amount' | 'date'> &
  Partial<
    Pick<
      PartyEntry,
      'id' | 'createdAt' | 'kind' | 'projectId' | 'bounces' | 'bounced' | 'wasPayment' | 'moved' | 'formerly'
    >
  >

type Debt<Document> = {
  /** The due day, or its own day where it has none. */
  readonly date: IsoDay
  readonly createdAt?: Dated['createdAt']
  readonly id: RecordId
  /** Absent for what stands on the account itself, such as an opening balance. */
  readonly sale?: Document
  readonly projectId?: RecordId
  /** What of it its own returns take up, as far as they are on the same account. */
  readonly returned?: MoneyAmount
  /** By which it stands on the account. */
  readonly entry?: OwedEntry
  /** What adjustments and the offset leave of it. His money on account may still cover it, but he can spend that otherwise. */
  due: MoneyAmount
  /** What pays it of the money that has become free. */
  offset: MoneyAmount
  /** What is left once all his credit has covered what it can. */
  uncovered: MoneyAmount
}

type Dealing = Pick<OwedEntry, 'id' | 'kind' | 'amount' | 'date' | 'createdAt' | 'projectId'> & {
  /** Money of his for returned goods. */
  readonly isForGoods?: true
}

type Account<Document> = {
  readonly debts: Debt<Document>[]
  /** All that stands in his favour but adjustments and the money of projects. */
  credit: MoneyAmount
  /**
   * What he gave before he bought, what he spent, what he got for returned goods, adjustments, his previous balance, and the money
   * of projects.
   */
  readonly dealings: Dealing[]
  /** Where the rest became free. */
  readonly sources: FreedMoney[]
  /** What adjustments have taken off. They are no money that he could spend. */
  waived: MoneyAmount
  /** What such a cheque had paid and brought in. His debts ask for it again: the account must not ask for it as well. */
  bounced: MoneyAmount
  /** What is left of his advances and funds. His contracts say which sales are paid from them, and how much of each. */
  ofProjects: MoneyAmount
}

/** Documents without a customer's id gather by name, and so never meet an entry. */
export function debtorKey(document: Partial<Pick<InvoiceRecord, 'customerId' | 'customerName'>>): string {
  return document.customerId || (document.customerName?.trim() ?? '')
}

/** The debts of each debtor, under his key. */
export function debtsByDebtor<Document extends OwedDocument>(
  documents: Rows<Document>,
  entries?: Rows<OwedEntry>,
): ReadonlyMap<string, readonly Debt<Document>[]> {
  return new Map(
    Array.from(accountsOf(documents, entries), ([key, account]) => [key, coveredAccount(account).debts]),
  )
}

function accountsOf<Document extends OwedDocument>(
  documents: Rows<Document>,
  entries: Rows<OwedEntry>,
): ReadonlyMap<string, Account<Document>> {
  const accounts = new Map<string, Account<Document>>()
  const accountOf = (key: string) => {
    let account = accounts.get(key)
    if (!account) {
      account = {
        debts: [],
        credit: 0,
        dealings: [],
        sources: [],
        waived: 0,
        bounced: 0,
        ofProjects: 0,
      }
      accounts.set(key, account)
    }
    return account
  }

  for (const document of documents ?? NO_ROWS) {
    const { bounced = 0 } = document
    const amount = documentBalance(document) + bounced
    if (amount === 0 && bounced === 0) continue
    const account = accountOf(debtorKey(document))
    account.bounced += bounced
    const { id, type, date, dueDate, createdAt, projectId } = document
    if (amount <= 0) {
      account.credit -= amount
      // The rest of a return was taken off the sales that it undoes.
      const free = type === 'return' ? (document.due ?? -amount) : -amount
      account.sources.push({ id, date, createdAt, projectId, amount: free })
      // Nobody knows when a sale got cheaper.
      if (type === 'return') account.dealings.push({ date, createdAt, amount: -free, isForGoods: true })
      continue
    }
    const sale = type === 'sale' ? document : undefined
    const returned = returnedOf(document)
    account.debts.push({
      date: dueDate || date,
      createdAt,
      id,
      sale,
      projectId,
      returned,
      ...allOf(amount),
    })
  }
  for (const entry of entries ?? NO_ROWS) {
    const { party, partyId, kind, amount, date, createdAt, id = '', projectId } = entry
    if (party !== 'customer' || amount === 0) continue
    const account = accountOf(partyId)
    if (projectId || isSpending(entry) || kind === 'adjustment') account.dealings.push(entry)
    if (isOldBalance(entry)) account.dealings.push(...asTyped(entry))
    if (projectId) account.ofProjects -= amount
    else if (entry.bounced) account.bounced -= amount
    else if (amount > 0) account.debts.push({ date, createdAt, id, entry, ...allOf(amount) })
    else if (kind === 'adjustment') account.waived -= amount
    else {
      account.credit -= amount
      if (entry.wasPayment || entry.moved) account.sources.push({ id, date, createdAt, amount: -amount })
      else account.dealings.push(entry)
    }
  }
  return accounts
}

const isSpending = ({ kind, amount, bounces, bounced }: OwedEntry) =>
  kind === 'credit' && amount > 0 && !bounces && !bounced

const isOldBalance = ({ kind, amount }: Pick<OwedEntry, 'kind' | 'amount'>) =>
  kind === 'opening' && amount > 0

/** A previous balance and what it was raised by later. Its date is of no use: that is the day on which it was last put right. */
function asTyped({ amount, createdAt = '', formerly = NO_ROWS, ...entry }: OwedEntry): Dealing[] {
  let first = amount
  const later = [...formerly].reverse().map((former) => {
    const raisedBy = clamp(first - former.amount, 0, first)
    first -= raisedBy
    return { ...entry, amount: raisedBy, createdAt: former.until }
  })
  return [...later, { ...entry, amount: first, createdAt }]
}

const allOf = (amount: MoneyAmount) => ({ due: amount, offset: 0, uncovered: amount })

/** What is open on a sale and taken up by its own returns. */
function returnedOf({ type, total, paid, due, adjusted = 0 }: OwedDocument): MoneyAmount {
  return type === 'sale' && due !== undefined ? total - paid - due - adjusted : 0
}

type CoveredAccount<Document> = {
  readonly debts: Debt<Document>[]
  /** Of the money that had become free. */
  readonly spent: readonly SpentSince[]
  readonly beyondOldDebts: MoneyAmount
}

function coveredAccount<Document extends OwedDocument>(account: Account<Document>): CoveredAccount<Document> {
  const { debts, sources, waived, ofProjects } = account
  const forCheques = debts.filter(({ entry }) => entry?.bounces)
  const credit = account.credit + cover(forCheques, account.bounced)
  if (credit === 0 && waived === 0 && ofProjects === 0) return { debts, spent: NO_ROWS, beyondOldDebts: 0 }
  debts.sort(oldestFirst)
  // What his projects took beyond their own money came out of the rest.
  let money = Math.max(0, credit + Math.min(0, ofProjects))
  for (const debt of debts) {
    const returned = Math.min(debt.returned ?? 0, money)
    debt.uncovered -= returned
    money -= returned
  }
  // What stands on the account itself goes before any sale.
  const own = debts.filter(({ sale }) => !sale)
  // Where goods got cheaper after they came back, too much was given back for them. What he paid too much on their sale pays it.
  const overpaid = own.filter(({ entry }) => !entry)
  const byReturns = overpaid.map(({ id, projectId, due }) => ({ saleId: id, projectId, amount: due }))
  const { advance, beyond, beyondOldDebts, kept } = spend(account)
  // His money need not pay what was waived before he paid it.
  const oldDebts = own.filter(isOldDebt)
  cover(oldDebts, waived - beyondOldDebts)
  const ofSales = Math.min(kept, money)
  const toSpend = ofSales + cover(own, money - ofSales)
  cover(own, Math.max(0, ofProjects))
  const sales = debts.filter(({ sale }) => sale).sort(firstSoldFirst)
  const waivers = account.dealings.filter(({ kind, amount }) => kind === 'adjustment' && amount < 0)
  cover(own, coverInTurn(sales, beyondOldDebts, waivers))
  for (const debt of debts) debt.due = debt.uncovered
  const ordinary = sales.filter(isOrdinary)
  const free = toSpend - clamp(advance, 0, toSpend)
  const left = coverInTurn(ordinary, free, sources)
  for (const debt of ordinary) {
    debt.offset = debt.due - debt.uncovered
    debt.due = debt.uncovered
  }
  cover(debts, toSpend - free + left)

  // Of what had become free, the oldest was spent before, and the newest is what he has left.
  const gone = sumOf(sources, ({ amount }) => amount) - free
  const known = [...beyond, ...byReturns]
  const byOldDebts = { amount: gone - sumOf(known, ({ amount }) => amount) }
  const bySales = ordinary.map(({ id, projectId, offset }) => ({ saleId: id, projectId, amount: offset }))
  return { debts, spent: takenFrom(sources, [...known, byOldDebts, ...bySales]), beyondOldDebts }
}

/** The documents and entries are all of one customer's. */
export function spentSince(documents: Rows<OwedDocument>, entries: Rows<OwedEntry>): readonly SpentSince[] {
  return [...accountsOf(documents, entries).values()].flatMap((account) => coveredAccount(account).spent)
}

/** The same of what adjustments took off beyond his old debts. It lowers what he owes for his sales, and is never money of his. */
export function waivedBeyond(documents: Rows<OwedDocument>, entries: Rows<OwedEntry>): MoneyAmount {
  const accounts = [...accountsOf(documents, entries).values()]
  return sumOf(accounts, (account) => coveredAccount(account).beyondOldDebts)
}

/** How claims are paid, the terms of their project say. And what is written under a name alone stands on no account. */
const isOrdinary = ({ sale }: Debt<OwedDocument>) => sale?.customerId && sale.source !== BILLED_BY_TERMS

const isOldDebt = ({ entry }: Debt<unknown>) => entry !== undefined && !isSpending(entry)

type Spending = {
  /** What he still has of his advances. */
  readonly advance: MoneyAmount
  readonly beyond: readonly Taking[]
  /** What adjustments took off when no old debt was left. */
  readonly beyondOldDebts: MoneyAmount
  /** Of what had become free, what paid his sales before his previous balance was typed. */
  readonly kept: MoneyAmount
}

/**
 * His old debts are waived, or paid by his advances and by goods that he returned, whichever came first. What he spends comes
 * out of his advances first: for a project, out of what he gave for projects. Beyond them, he spent what had become free by then.
 */
function spend({ debts, dealings, sources }: Account<OwedDocument>): Spending {
  // Adjustments and his previous balance are among his dealings.
  const forCheques = debts.filter((debt) => isOldDebt(debt) && debt.entry?.kind === 'credit')
  let advance = -sumOf(forCheques, ({ uncovered }) => uncovered)
  let ofProjects = 0
  let lent = 0
  let raised = 0
  let reopened = 0
  let beyondOldDebts = 0
  // Of what had become free. Returns on which too much was given back took the first of it.
  let gone = sumOf(debts, ({ sale, entry, due }) => (sale || entry ? 0 : due))
  let kept = 0
  const beyond = dealings.sort(firstWrittenFirst).map((dealing, place) => {
    const { id, kind, amount, projectId, isForGoods } = dealing
    if (isOldBalance(dealing)) {
      const { createdAt: typedAt = '' } = dealing
      const isOlder = ({ createdAt = '' }: Pick<Dealing, 'createdAt'>) => createdAt < typedAt
      const sales = debts.filter((debt) => debt.sale && isOlder(debt))
      // What had been waived before it was typed stays on the sales of that time, as far as they need it. He may have paid them
      // what was taken back of it since.
      const needed = sumOf(sales, ({ uncovered }) => uncovered) + takenBackBy(dealings.slice(place + 1))
      const idle = clamp(beyondOldDebts - needed, 0, amount)
      beyondOldDebts -= idle
      // And so does the money that had become free.
      const freed = sumOf(sources.filter(isOlder), (source) => source.amount) - gone + Math.min(0, advance)
      const open = sumOf(sales.filter(isOrdinary), ({ uncovered }) => uncovered) - beyondOldDebts
      kept = Math.max(kept, Math.min(freed, open))
      advance += idle - amount
      return { entryId: id, amount: 0 }
    }
    if (kind === 'adjustment') {
      // One that raises what he owes first takes back what others took off his sales. One that lowers it first takes back what
      // others did: if he has paid what they added, it is his money again.
      const ofSales = amount < 0 ? clamp(amount + raised, -reopened, 0) : Math.min(amount, beyondOldDebts)
      reopened += ofSales
      const rest = amount - ofSales
      const ofOldDebts = Math.max(rest, Math.min(-raised, advance))
      advance -= ofOldDebts
      raised = Math.max(0, raised + ofOldDebts)
      beyondOldDebts += ofOldDebts - amount
      return { entryId: id, amount: 0 }
    }
    const ofProject = projectId ? Math.min(amount, ofProjects) : 0
    ofProjects -= ofProject
    const rest = amount - ofProject
    if (projectId) lent += rest
    // What no old debt takes of the money for goods is no advance.
    const least = isForGoods ? Math.min(0, advance) : -Infinity
    const ofAdvance = clamp(rest, least, Math.max(0, advance))
    advance -= ofAdvance
    const ofFreed = Math.max(0, rest - ofAdvance)
    gone += ofFreed
    return { entryId: id, projectId, amount: ofFreed }
  })
  // What projects took beyond their own money, later money of projects gives back.
  return { advance: advance + Math.min(lent, ofProjects), beyond, beyondOldDebts, kept }
}

/** Of adjustments, as far as later ones haven't taken it off again. */
function takenBackBy(dealings: readonly Dealing[]): MoneyAmount {
  return dealings.reduce(
    (taken, { kind, amount }) => (kind === 'adjustment' ? Math.max(0, taken + amount) : taken),
    0,
  )
}

/** As his payments are shared out. By due days, a new sale could take over what has settled an older one. */
function firstSoldFirst({ sale: a }: Debt<OwedDocument>, { sale: b }: Debt<OwedDocument>): number {
  return a && b ? oldestFirst(a, b) : 0
}

const firstTypedFirst = (a: Debt<unknown>, b: Debt<unknown>) => compareText(a.createdAt, b.createdAt)

/** Gives what finds no debt. */
function cover(debts: readonly Debt<unknown>[], credit: MoneyAmount): MoneyAmount {
  let left = credit
  for (const debt of debts) {
    if (left === 0) break
    const covered = Math.min(left, debt.uncovered)
    debt.uncovered -= covered
    left -= covered
  }
  return left
}

/**
 * The credit is what is left of several sums: the newest of them. Each covers the sales that stood there when it was written, and
 * what is left over the next ones that were typed. So a sale of an earlier day that is typed later takes over nothing.
 */
function coverInTurn(
  sales: readonly Debt<unknown>[],
  credit: MoneyAmount,
  sums: readonly Written[],
): MoneyAmount {
  let rest = credit
  const newestFirst = [...sums].sort(firstWrittenFirst).reverse()
  const parts = newestFirst.map(({ createdAt = '', amount }) => {
    const part = Math.min(rest, Math.abs(amount))
    rest -= part
    return { createdAt, part }
  })
  for (const { createdAt: writtenAt, part } of parts.reverse()) {
    if (part === 0) continue
    const known = sales.filter(({ createdAt = '' }) => createdAt < writtenAt)
    rest += cover(known, part)
  }
  return cover([...sales].sort(firstTypedFirst), rest)
}

/** The documents hold all that is open of each customer. One that nothing covers comes back as the same object. */
export function withCover(documents: readonly DueInvoice[], entries: Rows<OwedEntry>): DueInvoice[] {
  const covered = new Map<DueInvoice, Debt<DueInvoice>>()
  for (const [key, debts] of debtsByDebtor(documents, entries)) {
    // Those who gave no name are not one customer.
    if (key === '') continue
    for (const debt of debts) if (debt.sale && debt.uncovered < debt.sale.due) covered.set(debt.sale, debt)
  }
  return documents.map((document) => {
    const debt = covered.get(document)
    if (!debt) return document
    const { uncovered, offset } = debt
    const due = Math.min(debt.due, document.due)
    const adjusted = document.due - due
    return Object.assign({}, document, {
      due,
      adjusted,
      offset: Math.min(offset, adjusted),
      uncovered,
      overdue: document.overdue && uncovered > 0,
    })
  })
}

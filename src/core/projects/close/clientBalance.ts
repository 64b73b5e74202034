/** How the projects' accounts with their clients stood on a day. */
import type { Books } from '@/core/books'
import { onAccount } from '@/core/parties/balances'
import { withTakenBack } from '@/core/parties/partyEntry'
import { creditFor, freeMoneyOn } from '@/core/parties/remaining'
import { advanceFigures } from '@/core/projects/contract/advances'
import { fundInputsOf } from '@/core/projects/fund/fundCostLines'
import { fundFigures, heldFundMoney } from '@/core/projects/fund/fundFigures'
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { ofProject, type Project } from '@/core/projects/project'
import { billedOn } from '@/core/projects/projectFigures'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { type DayWindow, isInWindow } from '@/core/values/periods'

const DATED = [
  'projectHolds',
  'fundStatements',
  'invoices',
  'payments',
  'expenses',
  'purchases',
  'payroll',
  'labourDays',
  'equipmentDays',
  'siteIssues',
  'stockMoves',
  'entries',
  'subClaims',
] as const satisfies readonly (keyof Books)[]

export const isDatedIn = ({ date = '' }: { readonly date?: string }, window: DayWindow) =>
  isInWindow(date.slice(0, 10), window)

/** The books as they were at the end of the day. */
export function ledgerAsOf<Ledger extends Books>(books: Ledger, day: IsoDay): Ledger {
  const then = DATED.map((name) => {
    const rows: readonly { readonly date?: string }[] | undefined = books[name]
    return [name, rows?.filter((record) => isDatedIn(record, { to: day }))]
  })
  const bouncedLater = new Set(
    books.entries?.flatMap(({ date, bounces = NO_ROWS }) => (date > day ? bounces : NO_ROWS)),
  )
  const ledger = { ...books, ...Object.fromEntries(then) }
  if (bouncedLater.size === 0) return ledger
  const asPaid = (payment: Payment) =>
    bouncedLater.has(payment.id) ? { ...payment, bounced: false } : payment
  return { ...ledger, payments: ledger.payments?.map(asPaid) }
}

type Standing = {
  /** What the client owes on the project, whatever he has in his credit. */
  readonly asked: MoneyAmount
  /** What of that credit is the project's, unless something else has taken it. */
  readonly held: MoneyAmount
}

function standingOf(project: Project, books: Books, decimals: number): Standing {
  const inputs = fundInputsOf(books, project.id)
  if (isClientFunded(project)) {
    const fund = fundFigures(project, inputs.contract, inputs, decimals)
    const held = heldFundMoney(fund)
    return { asked: held - fund.left, held }
  }
  const { owed } = billedOn(project.id, inputs, decimals)
  if (!project.customerId) return { asked: owed, held: 0 }
  const { unspent } = advanceFigures(project, inputs.contract, inputs)
  const free = freeMoneyOn(ofProject(books.invoices, project.id), books)
  // Goods that his credit had paid gave it back when they returned: that was never paid for this project.
  const ownFree = clamp(receivedIn(project.id, books, {}) - unspent, 0, free)
  return { asked: owed + free, held: unspent + ownFree }
}

/**
 * By the project's id. Above zero the client owes; below zero his money is still held. What was spent for him elsewhere, or paid
 * back, is not: nobody knows of which project it was, so the oldest ones go without.
 */
export function clientBalances(books: Books, decimals = 3): ReadonlyMap<RecordId, MoneyAmount> {
  const credits = new Map<RecordId, MoneyAmount>()
  const newestFirst = [...(books.projects ?? NO_ROWS)].sort(
    (a, b) => compareText(b.openedAt, a.openedAt) || compareText(b.id, a.id),
  )
  return new Map(
    newestFirst.map((project) => {
      const { id, customerId } = project
      const { asked, held } = standingOf(project, books, decimals)
      const credit = credits.get(customerId) ?? creditFor(books, customerId)
      const covered = clamp(credit, 0, held)
      credits.set(customerId, credit - covered)
      return [id, asked - covered]
    }),
  )
}

/** Batches, advances and payments on invoices, less what was paid back on returns. Credit spent is no new money. */
export function receivedIn(
  projectId: RecordId,
  { projectHolds, entries, invoices, payments }: Books,
  window: DayWindow,
): MoneyAmount {
  const ahead = ofProject(projectHolds, projectId).filter(
    (hold) =>
      hold.party === 'customer' &&
      (hold.kind === 'fund' || hold.kind === 'advance') &&
      isDatedIn(hold, window),
  )
  const moved = withTakenBack(payments, entries)
  const paidOn = (invoiceId: RecordId) =>
    sumOf(paymentsByInvoice(moved).get(invoiceId), (payment) =>
      !payment.fromBalance && isDatedIn(payment, window) ? payment.amount : 0,
    )
  return (
    sumOf(ahead, ({ amount, entryId = '' }) =>
      clamp(amount, 0, Math.abs(byId(entries).get(entryId)?.amount ?? 0)),
    ) + sumOf(ofProject(invoices, projectId), ({ id, type }) => onAccount(type, paidOn(id)))
  )
}

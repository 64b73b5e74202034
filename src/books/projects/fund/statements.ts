/**
 * Issuing the numbered statements of a client's fund. One that bills anything comes with an ordinary credit sale
 * without tax, which the client's own money pays as far as it reaches.
 */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { creditOf, spendCredit } from '@/books/parties/credit'
import { customerNow } from '@/books/parties/customers'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { type FundStatementDraft, statementDraft } from '@/core/projects/fund/fundDraft'
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import { fundItemsSnapshot } from '@/core/projects/fund/fundSheet'
import { type FundStatement, statementInvoiceNote, statementSaleId } from '@/core/projects/fund/fundStatement'
import type { Project } from '@/core/projects/project'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { BILLED_BY_TERMS, NO_DISCOUNT } from '@/core/sales/invoice'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { currentFund, refuseWhileFundLoads } from './currentFund'

/**
 * What decides the sums, shared by preview and issue so that both reach the same draft from the
 * same books.
 */
type StatementTerms = {
  readonly project: Project
  /** Typed in place of the proposed part of the fixed fee. */
  readonly feePart?: MoneyAmount
  /** The last one of the project. */
  readonly final?: boolean
}

export type FundStatementInput = StatementTerms & {
  /** Made by the form when it opens, so that a second press issues nothing more. */
  readonly id?: RecordId
  readonly date?: IsoDay
  /** Asked of the client as the next batch. */
  readonly requested?: MoneyAmount
  readonly note?: string
}

/**
 * invoiceId is absent when the statement billed nothing, so callers must not count on a sale.
 */
export type IssuedStatement = Pick<FundStatement, 'id' | 'invoiceId'>

/** What the next statement would come to. Writes nothing. */
export function fundStatementPreview({ project, feePart, final }: StatementTerms): {
  figures: FundFigures
  draft: FundStatementDraft
} {
  const figures = currentFund(project)
  // The credit on the client's whole account, which can be less than the fund has left when an
  // ordinary sale has drawn on it.
  const spendable = creditOf(project.customerId)
  const draft = statementDraft(project, figures, { spendable, feePart, final }, getData().settings?.decimals)
  return { figures, draft }
}

/**
 * Runs in turn, so the figures are read after any earlier queued operation has finished and two
 * calls cannot both bill the same pending costs. Everything that can refuse comes before the
 * single write.
 */
export function issueFundStatement(input: FundStatementInput): Promise<IssuedStatement> {
  return inTurn(async () => {
    requireUid()
    const { project, date = isoDay(), id = newId() } = input
    // A repeated call with the same id gets the first result back, before the period and loading
    // checks, so it succeeds even if the period has closed since.
    const issued = storedRow('fundStatements', id)
    if (issued) return withoutAbsent({ id, invoiceId: issued.invoiceId })
    await assertPeriodOpen(date)
    refuseWhileFundLoads()

    const { figures, draft } = fundStatementPreview(input)
    // Zero or a negative request counts as none, and so cannot justify an otherwise empty
    // statement.
    const requested = isPositive(input.requested) ? input.requested : undefined
    refuseIf(draft.problem ?? amountLimitProblem(requested ?? 0))
    if (draft.total === 0 && draft.lines.length === 0 && !requested) {
      throw new LedgerRefusal(
        'لا مصروفات جديدة منذ الكشف الأخير. اكتب مبلغ العهدة المطلوبة لترسل الكشف مع الطلب.',
      )
    }
    // Only a positive total makes a sale. Otherwise the row stores no lines, a fee of 0 and the
    // fund's present remainder, so it claims nothing as billed. The sale's id is derived from the
    // statement's, which ties the two together.
    const invoiceId = draft.total > 0 ? statementSaleId(id) : undefined
    const statement = withoutAbsent<FundStatement>({
      id,
      projectId: project.id,
      customerId: project.customerId,
      customerName: customerNow(project).customerName,
      projectName: project.name,
      number: draft.number,
      date,
      invoiceId,
      ...(invoiceId ? billedBy(draft) : { lines: NO_ROWS, fee: 0, left: figures.left }),
      final: input.final || undefined,
      requested,
      ...standingOf(figures),
      note: cleanText(input.note),
      createdAt: isoTime(),
    })
    // Prepared before the batch opens, because the callback given to together is synchronous and
    // cannot await.
    const sale = invoiceId && (await plannedInvoice(saleOf(statement, draft)))
    // Statement, sale and credit go into one batch. Written apart, a failure between them could
    // leave a statement pointing to a sale that does not exist.
    await together((writes) => {
      batchPut(writes, 'fundStatements', statement)
      if (!sale) return
      sale.write(writes)
      if (draft.fromCredit <= 0) return
      // The sale is told to skip its automatic credit, so this is where the client's money pays
      // it. With 100 of credit against a total of 300, 100 is spent and 200 stays owed.
      spendCredit(writes, {
        customerId: project.customerId,
        invoiceId,
        amount: draft.fromCredit,
        date,
        projectId: project.id,
        batchId: `${invoiceId}-credit`,
      })
    })
    return withoutAbsent({ id, invoiceId })
  })
}

/**
 * Zero parts become undefined, which withoutAbsent then drops from the row; fee is kept even at 0.
 * Here left is the remainder after this statement, unlike the one stored when nothing is billed.
 */
function billedBy({ lines, fee, feePart, feeLabel, margin, leftAfter }: FundStatementDraft) {
  return {
    lines,
    fee,
    feePart: feePart || undefined,
    feeLabel: feeLabel || undefined,
    margin: margin || undefined,
    left: leftAfter,
  }
}

/**
 * Copies the fund as it stood before this statement, so spentBefore and earnedBefore exclude what
 * it bills itself. The copy lets an old statement read the same after later batches or
 * corrections.
 */
function standingOf(figures: FundFigures) {
  const { batches, received, returned, spentBilled, earnedBilled } = figures
  return {
    batches: batches.map(({ number, date, amount }) => ({ number, date, amount })),
    received,
    returned: returned || undefined,
    spentBefore: spentBilled,
    earnedBefore: earnedBilled,
    workItems: fundItemsSnapshot(figures),
  }
}

/**
 * Due on its own date and untaxed. The lines come from the draft, since the statement row does not
 * hold the sale's items.
 */
function saleOf({ invoiceId, number, date, ...statement }: FundStatement, { items }: FundStatementDraft) {
  return {
    id: invoiceId,
    type: 'sale',
    customerId: statement.customerId,
    customerName: statement.customerName,
    projectId: statement.projectId,
    date,
    dueDate: date,
    paymentType: 'credit',
    items,
    discount: NO_DISCOUNT,
    taxRate: 0,
    notes: statementInvoiceNote(number, statement.projectName),
    source: BILLED_BY_TERMS,
    skipAutoCredit: true,
  } as const
}

/** Its number is free again only where it was the highest. */
export function removeFundStatement(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const statement = storedRow('fundStatements', id)
    if (!statement) return
    // While the sale stands its costs are billed, and removing the statement would leave that sale
    // without its origin. The sale has to be deleted first.
    if (statement.invoiceId && storedRow('invoices', statement.invoiceId)) {
      throw new LedgerRefusal('احذف فاتورة الكشف أولًا، لتعود مصروفاته غير مفوترة.')
    }
    // An invoice not found above may only be one that has not arrived yet, so its absence is
    // trusted only once the lists are complete.
    refuseWhileFundLoads()
    await assertPeriodOpen(statement.date)
    await together((writes) => deleteWithTrail(writes, 'fundStatements', statement))
  })
}

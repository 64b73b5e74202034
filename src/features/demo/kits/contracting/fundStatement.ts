/** The first statement of the client fund: what it bills follows from the books as they stood on its day. */
import type { Books } from '@/core/books'
import { spendableCredit } from '@/core/parties/balances'
import { fundInputsOf } from '@/core/projects/fund/fundCostLines'
import { statementDraft } from '@/core/projects/fund/fundDraft'
import { fundFigures } from '@/core/projects/fund/fundFigures'
import { fundItemsSnapshot } from '@/core/projects/fund/fundSheet'
import { type FundStatement, statementInvoiceNote } from '@/core/projects/fund/fundStatement'
import type { Project } from '@/core/projects/project'
import { byId, type Rows } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import type { ContractingBook } from './contractingBook'

type Given = { readonly project: Project; readonly date: IsoDay; readonly number: number }

export function issueStatement(
  book: ContractingBook,
  books: Books,
  { project, date, number }: Given,
): FundStatement {
  const { id: projectId, customerId, customerName, name: projectName } = project
  const then = booksUntil(books, date)
  const figures = fundFigures(project, byId(books.contracts).get(projectId), fundInputsOf(then, projectId))
  const spendable = spendableCredit(then.entries, 'customer', customerId)
  const draft = statementDraft(project, figures, { spendable })
  const invoiceId = `inv-${number}`
  const notes = statementInvoiceNote(draft.number, projectName)
  book.sale({ id: invoiceId, number, date, customerId, projectId, items: draft.items, notes, hour: 15 })
  if (draft.fromCredit > 0) book.fromBalance(invoiceId, customerId, draft.fromCredit, date)
  return withoutAbsent({
    id: 'fs-house-1',
    projectId,
    customerId,
    customerName,
    projectName,
    number: draft.number,
    date,
    invoiceId,
    lines: draft.lines,
    fee: draft.fee,
    feeLabel: draft.feeLabel,
    batches: figures.batches.map((batch) => ({
      number: batch.number,
      date: batch.date,
      amount: batch.amount,
    })),
    received: figures.received,
    spentBefore: figures.spentBilled,
    earnedBefore: figures.earnedBilled,
    left: draft.leftAfter,
    workItems: fundItemsSnapshot(figures),
    createdAt: at(date, 15),
    ...OFFICE,
  })
}

/** The later costs and batches belong to the next statement. */
function booksUntil(books: Books, day: IsoDay): Books {
  const until = <Row extends { readonly date: IsoDay }>(rows: Rows<Row>) =>
    rows?.filter(({ date }) => date <= day)
  return {
    ...books,
    invoices: until(books.invoices),
    payments: until(books.payments),
    entries: until(books.entries),
    expenses: until(books.expenses),
    purchases: until(books.purchases),
    payroll: until(books.payroll),
    projectHolds: until(books.projectHolds),
    siteIssues: until(books.siteIssues),
    stockMoves: until(books.stockMoves),
    subClaims: until(books.subClaims),
    labourDays: until(books.labourDays),
    equipmentDays: until(books.equipmentDays),
  }
}

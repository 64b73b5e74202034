/** The money of a staff custody: fed by the business, spent by its holder, and what is left given back. */
import { plannedExpense, putExpense } from '@/books/expenses/saveExpense'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { issueTransferPayoutNumber } from '@/books/sales/voucherNumbers'
import type { Expense, ExpenseInput } from '@/core/expenses/expense'
import { assetAccountFor } from '@/core/money/chart'
import { bankFor } from '@/core/money/paymentMethods'
import { custodyAccount, custodyLabel, isCustodyMethod } from '@/core/projects/site/custody'
import { custodyMoveProblem } from '@/core/projects/site/custodyChecks'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { assertCustodyMovesLoaded, custodyBalanceNow, custodyById } from './custodies'
import { markMoves, marksOf } from './custodyMarks'
import { putCustodyMethod } from './custodyMethod'

type Given = {
  /** Made by the form when it opens, so that a second press moves nothing more. */
  readonly id?: RecordId
  readonly amount: MoneyAmount
  /** Today, where none is given. */
  readonly date?: IsoDay
  readonly note?: string
}

export type CustodyMoveInput = Given & {
  /** Where a feed comes from, or a return goes to. */
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
}

export type CustodySpendInput = Given &
  Pick<ExpenseInput, 'categoryId' | 'lines' | 'projectId' | 'workItemId'>

/** The custody's limit only warns, and so is the screen's affair. */
export function feedCustody(custodyId: RecordId, move: CustodyMoveInput): Promise<RecordId> {
  return moveCustodyMoney('feed', custodyId, move)
}

export function returnFromCustody(custodyId: RecordId, move: CustodyMoveInput): Promise<RecordId> {
  return moveCustodyMoney('return', custodyId, move)
}

function moveCustodyMoney(
  kind: 'feed' | 'return',
  custodyId: RecordId,
  { id = newId(), amount, method, bankAccountId, drawerOf, date = isoDay(), note }: CustodyMoveInput,
): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    if (storedRow('transfers', id)) return id
    const custody = custodyById(custodyId)
    if (kind === 'return') assertCustodyMovesLoaded()
    const isClosed = Boolean(custody.closedAt)
    refuseIf(custodyMoveProblem(kind, amount, custodyBalanceNow(custody), isClosed))
    refuseIf(amountLimitProblem(amount))
    await assertPeriodOpen(date)

    const company = companyAccount(method, bankAccountId)
    const own = custodyAccount(custody.methodId)
    const label = custodyLabel(custody.holderName)
    const side =
      kind === 'feed'
        ? { from: company, to: own, note: cleanText(note) ?? `تغذية ${label}` }
        : { from: own, to: company, note: cleanText(note) ?? `إرجاع من ${label} للشركة` }
    const transfer = { id, date, amount, ...side, drawerOf, ...marksOf(custody), createdAt: isoTime() }
    await together((writes) => {
      batchPut(writes, 'transfers', withoutAbsent(transfer))
      // A phone that edited the list of methods before it had heard of this custody left its method out.
      putCustodyMethod(writes, custody)
      markMoves(writes, custody)
    })
    return id
  })
}

function companyAccount(method: string | undefined, bankAccountId: RecordId | undefined): string {
  if (method === 'card') throw new LedgerRefusal('لا تُغذّى العهدة ببطاقة. اختر نقدًا أو حوالة.')
  if (isCustodyMethod(method)) throw new LedgerRefusal('اختر الخزينة أو المصرف.')
  return assetAccountFor(method, bankFor(method, bankAccountId, 'out'), 'out')
}

export function spendFromCustody(custodyId: RecordId, spend: CustodySpendInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    if (spend.id && storedRow('expenses', spend.id)) return spend.id
    const expense = await plannedSpend(custodyId, spend)
    await together((writes) => putExpense(writes, expense))
    return expense.id
  })
}

/**
 * The expense to store, for an operation that has more to write. What goes beyond the balance is the holder's own
 * money, which the business then owes him.
 */
export function plannedSpend(custodyId: RecordId, spend: CustodySpendInput): Promise<Expense> {
  const custody = custodyById(custodyId)
  if (custody.closedAt) throw new LedgerRefusal('هذه العهدة مقفلة.')
  if (!isPositive(spend.amount)) throw new LedgerRefusal('اكتب المبلغ.')
  return plannedExpense({
    ...withoutAbsent(spend),
    date: spend.date || isoDay(),
    method: custody.methodId,
    ...marksOf(custody),
  })
}

/** The number of the voucher, taken when it is first printed or shared. Nothing where the transfer is gone. */
export const issueCustodyVoucher: (transferId: RecordId) => Promise<number | undefined> =
  issueTransferPayoutNumber

/** A customer's credit that vanishes may have paid sales. They ask for their money again. */
import type { Books } from '@/core/books'
import { customerCreditLacking, oldDebtOf } from '@/core/parties/balances'
import { waivedBeyond } from '@/core/parties/covered'
import { type PartyEntry, pairedCreditEntries, withoutDebtsSince } from '@/core/parties/partyEntry'
import { isCountedIn } from '@/core/parties/reckoning'
import { NO_ROWS } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import { withDues } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { deriveAll } from '@/core/sales/paymentState'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { periodLockProblem } from '@/core/values/refusal'

/** All that stands on one customer's account. */
export type CustomerAccount = {
  readonly documents: readonly InvoiceRecord[]
  readonly payments: readonly Payment[]
  readonly entries: readonly PartyEntry[]
}

/**
 * The payments from his credit that it no longer covers, the latest first. What it lacked before is no news. How a project's
 * sales are paid, its terms say; and what is closed, or printed on a final invoice, stays as it is. Whoever only marks them gives
 * neither.
 */
export function paidFromLostCredit(
  before: CustomerAccount,
  after: CustomerAccount,
  { closings, closedThrough }: { readonly closings?: Books['closings']; readonly closedThrough?: IsoDay },
): readonly Payment[] {
  const isPrinted = isCountedIn(closings)
  const sales = new Set(
    after.documents.filter(({ type, projectId }) => type === 'sale' && !projectId).map(({ id }) => id),
  )
  const spent = after.payments.filter(
    (payment) =>
      payment.fromBalance &&
      sales.has(payment.invoiceId) &&
      !isPrinted(payment) &&
      !periodLockProblem(payment.date, closedThrough),
  )
  if (spent.length === 0) return NO_ROWS

  // What was typed since has taken none of the money that he spent.
  const spentAt = spent.reduce((latest, { createdAt = '' }) => (createdAt > latest ? createdAt : latest), '')
  const oldDebt = Math.min(oldDebtOn(before, spentAt), oldDebtOn(after, spentAt))
  const lackingOn = (account: CustomerAccount) =>
    customerCreditLacking(duesOn(account), account.entries, oldDebt)
  let account = after
  let lacking = lackingOn(account)
  if (lacking === 0) return NO_ROWS
  const known = lackingOn(before)
  return spent
    .sort(oldestFirst)
    .reverse()
    .filter((payment) => {
      if (lacking <= known) return false
      const without = withoutPayment(account, payment)
      const lackingThen = lackingOn(without)
      if (lackingThen >= lacking) return false
      account = without
      lacking = lackingThen
      return true
    })
}

const duesOn = ({ documents, payments }: CustomerAccount) => withDues(deriveAll(documents, payments))

/** What he owed before the books began, as far as it stood on the account by then. */
function oldDebtOn(account: CustomerAccount, moment: IsoTime): MoneyAmount {
  const entries = withoutDebtsSince(account.entries, moment)
  return oldDebtOf(entries, waivedBeyond(duesOn(account), account.entries))
}

function withoutPayment(account: CustomerAccount, payment: Payment): CustomerAccount {
  const paired = new Set(pairedCreditEntries([payment], account.entries))
  return {
    ...account,
    payments: account.payments.filter((each) => each !== payment),
    entries: account.entries.filter((entry) => !paired.has(entry)),
  }
}

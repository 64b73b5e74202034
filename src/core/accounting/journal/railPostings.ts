/** Payouts of the bank and of delivery apps, and the commission that an app has earned but not yet kept. */
import { ACCOUNT, assetAccountFor } from '@/core/money/chart'
import { commissionEstimate, rateOn } from '@/core/money/feeRates'
import { appRail, CARD_RAIL, isAppMethod, type PaymentRail, railOf } from '@/core/money/rails'
import { onAccount } from '@/core/parties/balances'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { JournalInputs } from './journalInputs'
import { credit, debit, memoOf, type Post, type Posting } from './posting'
import { documentMemo, documentPaidBy } from './salesPostings'

/** An app that was removed from the settings keeps its own account. */
function railNamed(id: string, { methods }: JournalInputs): PaymentRail {
  return isAppMethod(id) ? appRail({ id, label: methods?.get(id) ?? '' }) : CARD_RAIL
}

export function postSettlements(inputs: JournalInputs, post: Post): void {
  for (const settlement of inputs.settlements ?? []) {
    const { gross, fee } = settlement
    const rail = railNamed(railOf(settlement), inputs)
    post({
      source: 'settlement',
      record: settlement,
      memo: `استلام ${rail.money}`,
      postings: [
        debit(assetAccountFor(settlement.method, settlement.bankAccountId, 'in'), gross - fee),
        debit(rail.app ? ACCOUNT.appCommission : ACCOUNT.cardFee, fee),
        credit(rail.clearing, gross),
      ],
    })
  }
}

/**
 * An app keeps a large share and pays weeks later, so its commission is a cost from the day of the order,
 * at the stated rate. The payout books the true fee and takes the estimates back.
 * Both are entries of their own, without a money line, and so stay out of the cash flow.
 */
export function postAppCommissions(inputs: JournalInputs, post: Post): void {
  const estimates = new Map<RecordId, MoneyAmount>()

  for (const payment of inputs.payments) {
    if (!isAppMethod(payment.method) || payment.fromBalance) continue
    const document = documentPaidBy(payment, inputs.invoices)
    if (!document) continue
    const rail = railNamed(payment.method, inputs)
    const estimate = commissionEstimate(
      onAccount(document.type, payment.amount),
      rateOn(rail, inputs, payment.date),
    )
    estimates.set(payment.id, estimate)
    const memo = memoOf(`تقدير ${rail.feeWord}`, documentMemo(document))
    post({ source: 'payment', record: payment, part: 'commission', memo, postings: owedToApp(estimate) })
  }

  for (const settlement of inputs.settlements ?? []) {
    const estimated = sumOf(settlement.paymentIds, (id) => estimates.get(id) ?? 0)
    // Two phones can record the same payout; an estimate is taken back once.
    for (const id of settlement.paymentIds ?? []) estimates.delete(id)
    const memo = `عكس تقدير ${railNamed(railOf(settlement), inputs).feeWord}`
    post({
      source: 'settlement',
      record: settlement,
      part: 'commission',
      memo,
      postings: owedToApp(-estimated),
    })
  }
}

function owedToApp(amount: MoneyAmount): Posting[] {
  return [debit(ACCOUNT.appCommission, amount), credit(ACCOUNT.appCommissionDue, amount)]
}

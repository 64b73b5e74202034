/** Purchases, and what is written straight onto suppliers' accounts. Paying a supplier is an expense. */

import { ACCOUNT, assetAccountFor } from '@/core/money/chart'
import { entryLabel, type PartyEntry } from '@/core/parties/partyEntry'
import { purchaseTitle } from '@/core/parties/supplierLedger'
import { subHoldIndex } from '@/core/projects/subcontracts/subHolds'
import { paymentsLater, sumPaid } from '@/core/purchases/paidLater'
import type { PaidLater } from '@/core/purchases/purchase'
import { recordLinks } from '@/core/records/links'
import type { JournalInputs } from './journalInputs'
import { credit, debit, memoOf, type Post, type Posting } from './posting'
import { costPosting } from './spendingPostings'

/**
 * Goods come in at their landed cost. The supplier bills the goods; carriage and customs are paid at once. What an edit of the bill
 * has paid is owed until then.
 */
export function postPurchases({ purchases = [], supplier }: JournalInputs, post: Post): void {
  for (const purchase of purchases) {
    const { id, date, supplierId, total, goodsTotal, paid } = purchase
    const money = assetAccountFor(purchase.method, purchase.bankAccountId, 'out')
    // Landed cost less the goods: a total of 1100 with goods of 1000 leaves 100 of extras.
    const extras = total - goodsTotal
    const payments = paymentsLater(purchase)
    // Later payments get entries of their own below, so these sums are taken out of what the main
    // entries credit to money. Otherwise the cash would leave twice.
    const later = { goods: sumPaid(payments.goods), extras: sumPaid(payments.extras) }
    const memo = memoOf(purchaseTitle(purchase), supplier?.get(supplierId ?? '') ?? purchase.supplierName)
    const goods = debit(ACCOUNT.inventory, total)

    // Each later payment keeps the purchase's id and date but bears its own time and writer. The
    // time in the part tells payments of one purchase apart, and the prefix for extras separates
    // two made at the same moment. Without a method, the money comes from the purchase's own
    // account.
    const postLater = (part: string, { at, by, amount, method, bankAccountId }: PaidLater) =>
      post({
        source: 'purchase',
        record: { id, date, createdAt: at, createdBy: by },
        part: `${part}${at}`,
        memo: memoOf('مدفوع بعد الوارد', memo),
        postings: [
          debit(ACCOUNT.payable, amount),
          credit(method ? assetAccountFor(method, bankAccountId, 'out') : money, amount),
        ],
      })
    for (const payment of payments.goods) postLater('', payment)
    for (const payment of payments.extras) postLater('extras-', payment)
    // With 1100 in total, 1000 of it goods, and 600 paid of which 200 later, money is credited
    // 500, payable 200 and suspense 400. The later payment then debits payable 200 and clears it.
    if (!supplierId) {
      // There is no account to owe on, so whatever was not paid is unexplained.
      const postings = [
        goods,
        credit(money, paid + extras - later.goods - later.extras),
        credit(ACCOUNT.payable, later.goods + later.extras),
        credit(ACCOUNT.suspense, goodsTotal - paid),
      ]
      post({ source: 'purchase', record: purchase, memo, postings })
      continue
    }
    // What was paid for the goods includes the later payments. With 600 paid, 200 of it later, 400
    // is posted here and postLater brings the rest.
    const paidAtOnce = paid - later.goods
    post({
      source: 'purchase',
      record: purchase,
      memo,
      postings: [
        goods,
        credit(ACCOUNT.payable, goodsTotal + later.extras),
        credit(money, extras - later.extras),
      ],
    })
    post({
      source: 'purchase',
      record: purchase,
      part: 'paid',
      memo: memoOf('مدفوع مع الوارد', memo),
      postings: [debit(ACCOUNT.payable, paidAtOnce), credit(money, paidAtOnce)],
    })
  }
}

export function postSupplierAccounts(inputs: JournalInputs, post: Post): void {
  for (const entry of inputs.entries) {
    if (entry.party !== 'supplier') continue
    post({
      source: 'entry',
      record: entry,
      memo: memoOf(entryLabel(entry), inputs.supplier?.get(entry.partyId), entry.note),
      href: recordLinks.supplier(entry.partyId),
      postings: [credit(ACCOUNT.payable, entry.amount), ...otherSideOf(entry, inputs)],
    })
  }
}

/**
 * These debits have to add up to the entry's amount, which the caller credits to payable. A
 * negative amount reverses both sides.
 */
function otherSideOf(entry: PartyEntry, inputs: JournalInputs): Posting[] {
  const { amount } = entry
  switch (entry.kind) {
    case 'bill':
      return billedFor(entry, inputs)
    case 'opening':
      return [debit(ACCOUNT.openingEquity, amount)]
    case 'fx':
      return [debit(ACCOUNT.fxDifference, amount)]
    case 'credit':
      // A positive amount is money received and a negative one money paid out. At -300 payable is
      // debited 300 and the account credited 300, and the direction passed on follows the sign.
      return [debit(assetAccountFor(entry.method, entry.bankAccountId, amount < 0 ? 'out' : 'in'), amount)]
    default:
      return [debit(ACCOUNT.adjustments, amount)]
  }
}

/** A subcontractor's work is a cost in full when he claims it; releasing his retention only makes it due. */
function billedFor(bill: PartyEntry, inputs: JournalInputs): Posting[] {
  const { retention, releases } = subHoldIndex(inputs.entries, inputs.holds, inputs.subClaims)
  // This has to come before the cost is worked out, since the claim has already booked the work in
  // full. The amount only moves from retentionPayable to payable.
  if (releases.has(bill.id)) return [debit(ACCOUNT.retentionPayable, bill.amount)]

  const held = retention.get(bill.id) ?? 0
  // The bill carries what is due now, so the part held back is added again to get the full cost. A
  // bill of 900 with 100 held debits 1000 and credits retentionPayable 100, which leaves the 900
  // that payable is credited.
  const gross = bill.amount + held
  const { unclaimedCost: lost = 0 } = bill
  return [
    ...(bill.stockPurchase
      ? [debit(ACCOUNT.inventory, gross - lost), debit(ACCOUNT.inventoryLoss, lost)]
      : [costPosting(bill.categoryId, gross, inputs)]),
    credit(ACCOUNT.retentionPayable, held),
  ]
}

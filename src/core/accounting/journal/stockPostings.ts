/** Stock that moved without a sale or a purchase: counts, write-offs, and materials sent to a project's site. */

import { moneyBehindGoods } from '@/core/accounting/boughtByAmount'
import { ACCOUNT } from '@/core/money/chart'
import { issueTitle, issueViews, moveValue } from '@/core/projects/site/siteMaterials'
import { recordLinks } from '@/core/records/links'
import { byId } from '@/core/records/lists'
import type { StockMove } from '@/core/stock/stockMove'
import type { MoneyAmount } from '@/core/values/money'
import type { JournalInputs } from './journalInputs'
import { credit, debit, memoOf, type Post } from './posting'

export function postStockMoves(inputs: JournalInputs, post: Post): void {
  const { counts = [], siteIssues, purchases, project } = inputs

  for (const issue of issueViews({ stockMoves: counts, siteIssues, purchases })) {
    const issued = issue.direction === 'back' ? -issue.value : issue.value
    post({
      source: 'siteIssue',
      record: issue,
      memo: memoOf(issueTitle(issue), project?.get(issue.projectId), issue.note),
      href: recordLinks.siteIssue(issue.id),
      postings: [debit(ACCOUNT.projectMaterials, issued), credit(ACCOUNT.inventory, issued)],
    })
  }

  const issues = byId(siteIssues)
  for (const move of counts) {
    if (move.siteIssueId && issues.has(move.siteIssueId)) continue
    const { value, equity } = newWorth(move, inputs)
    post({
      source: 'count',
      record: move,
      memo: memoOf(reasonWords(move), move.note),
      href: recordLinks.product(move.productId),
      postings: [
        debit(ACCOUNT.inventory, value),
        credit(ACCOUNT.openingEquity, equity),
        credit(otherSideOf(move), value - equity),
      ],
    })
  }
}

/** What the books learn of by a move and did not have already, and how much of that its owner had all along. */
function newWorth(move: StockMove, inputs: JournalInputs): { value: MoneyAmount; equity: MoneyAmount } {
  const { broughtIn, revaluedBy, boughtBy, ofFirst, costSinceClosing = 0, leftUncosted = 0 } = move
  const isOwners = broughtIn !== undefined || revaluedBy !== undefined || ofFirst === true
  const worth = broughtIn ?? revaluedBy ?? moveValue(move) - costSinceClosing
  if (!boughtBy) return { value: worth, equity: isOwners ? worth + leftUncosted : 0 }
  const { counts: stockMoves, expenses, entries } = inputs
  const { paid, surplus } = moneyBehindGoods(move, { stockMoves, expenses, entries })
  // Of what came with a product, its owner had all that the purchase has not paid.
  return { value: worth - paid, equity: worth - paid - (isOwners ? 0 : surplus) }
}

function otherSideOf({ siteIssueId }: StockMove): string {
  // The goods of an issue that is not in the books have left the store all the same.
  return siteIssueId ? ACCOUNT.projectMaterials : ACCOUNT.inventoryLoss
}

function reasonWords(move: StockMove): string {
  const { writeOff, reason, qty, broughtIn, revaluedBy, ofFirst, costSinceClosing, leftUncosted } = move
  if (reason === 'count' && leftUncosted) return 'تسوية الجرد'
  if (costSinceClosing !== undefined || leftUncosted) return 'فرق تكلفة بضاعة خرجت قبل معرفة تكلفتها'
  if (broughtIn !== undefined || ofFirst) return 'بضاعة أُضيفت مع صنفها'
  if (revaluedBy !== undefined) return 'تعديل سعر الشراء'
  if (writeOff) return writeOff === 'expired' ? 'إتلاف بضاعة منتهية الصلاحية' : 'إتلاف بضاعة تالفة'
  if (reason === 'count') return qty < 0 ? 'عجز في الجرد' : 'زيادة في الجرد'
  return 'تسوية مخزون'
}

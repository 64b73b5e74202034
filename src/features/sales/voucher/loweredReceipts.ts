/** What a deletion takes off a receipt: the customer keeps the paper, and the books know of less than it says. */
import type { Books } from '@/core/books'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { vouchersOf } from '@/core/parties/voucherNumbers'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { Payment } from '@/core/sales/payment'
import { entriesOfCustomer, paymentsOfInvoice, rowsOfGroup } from '@/core/trash/companions'
import { type DeleteTarget, recordOfKind } from '@/core/trash/targets'
import { counted, type NounForms } from '@/core/values/counted'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'

const SOME_AND_OTHERS: NounForms = [
  'مستندًا مما تحذفه وغيره',
  'مستندين مما تحذفه وغيرهما',
  'مستندات مما تحذفه وغيرها',
  'مستندًا مما تحذفه وغيرها',
]

const OTHERS: NounForms = ['إيصال آخر', 'إيصالان آخران', 'إيصالات أخرى', 'إيصالًا آخر']

/** More would push the answers off a small screen. */
export const MOST_NAMED = 3

/** The question before all these go, with a sentence for each receipt that loses a part. One that loses all is void. */
export function withLoweredReceipts(question: string, targets: readonly DeleteTarget[]): string {
  const books = getData()
  const { decimals, currencySymbol } = settingsNow()
  const written = (amount: MoneyAmount) => formatMoneyWithSymbol(amount, decimals, currencySymbol)
  const gone = new Set(targets.flatMap((target) => moneyGoneWith(books, target)))
  const sentences = [...groupBy(gone, ({ groupId }) => groupId)].flatMap(([groupId, rows]) => {
    const receipt = rowsOfGroup(books, groupId)
    const [printed] = receipt.flatMap(vouchersOf)
    const [amount, taken] = [sizeOf(receipt), sizeOf(rows)]
    if (!printed || amount <= taken) return []
    const covered = targets.length > 1 ? counted(rows.length, SOME_AND_OTHERS) : 'هذا المستند وغيره'
    return `الإيصال رقم ${printed.number} بمبلغ ${written(amount)} يغطي ${covered}. بعد الحذف يصير ${written(amount - taken)}، ولا تُحسب للزبون ${written(taken)} دفعها. إن بقيت عندك فسجّلها دفعة في حسابه.`
  })
  const unnamed = sentences.length - MOST_NAMED
  const others = unnamed > 0 ? [`وينقص كذلك ${counted(unnamed, OTHERS)}.`] : []
  return [question, ...sentences.slice(0, MOST_NAMED), ...others].join('\n\n')
}

type Money = Payment | PartyEntry

const sizeOf = (rows: readonly Money[]) => sumOf(rows, ({ amount }) => Math.abs(amount))

function moneyGoneWith(books: Books, { kind, id }: DeleteTarget): Money | readonly Money[] {
  switch (kind) {
    case 'invoice':
      return paymentsOfInvoice(books, id)
    case 'customer':
      return entriesOfCustomer(books, id)
    case 'payment':
    case 'entry':
      return recordOfKind(books, kind, id) ?? NO_ROWS
    default:
      return NO_ROWS
  }
}

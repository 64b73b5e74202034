/**
 * What a deletion takes off a receipt: the customer keeps the paper, and the books know of less than it says. And what it
 * leaves there.
 */
import type { Books } from '@/core/books'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { vouchersOf } from '@/core/parties/voucherNumbers'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { Payment } from '@/core/sales/payment'
import { entriesOfCustomer, paymentsOfInvoice, rowsOfGroup } from '@/core/trash/companions'
import { stayingPayments } from '@/core/trash/stayingMoney'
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

/**
 * The question before all these go, with a sentence for each receipt that loses a part, and one for what stays. A receipt that
 * loses all is void.
 */
export function withLoweredReceipts(question: string, targets: readonly DeleteTarget[]): string {
  const books = getData()
  const { decimals, currencySymbol } = settingsNow()
  const written = (amount: MoneyAmount) => formatMoneyWithSymbol(amount, decimals, currencySymbol)
  const staying = stayingWith(targets)
  const gone = new Set(
    targets.flatMap((target) => moneyGoneWith(books, target)).filter((row) => !staying.has(row)),
  )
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
  const credit = written(sizeOf([...staying]))
  const stays = `يبقى مبلغ ${credit} رصيدًا لمن دفعه، لأنه جزء من مبلغ أكبر يغطي غير ما تحذفه.`
  return [question, ...sentences.slice(0, MOST_NAMED), ...others, ...(staying.size > 0 ? [stays] : [])].join(
    '\n\n',
  )
}

/** The money that stays with the customers when all these go. */
export function stayingWith(targets: readonly DeleteTarget[]): ReadonlySet<Money> {
  const books = getData()
  const ids = new Set(targets.map(({ id }) => id))
  const staying = targets.flatMap(({ kind, id }) => {
    const invoice = kind === 'invoice' && recordOfKind(books, kind, id)
    return invoice ? stayingPayments(books, invoice, (each) => ids.has(each)) : NO_ROWS
  })
  return new Set(staying)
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

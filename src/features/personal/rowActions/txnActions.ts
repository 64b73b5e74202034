/** What a row can do with its record of the personal space. */
import { deletePfTxn } from '@/books/personal/txns'
import { pfMoneyText } from '@/core/personal/moneyText'
import { restOfTxn } from '@/core/personal/rests'
import { type PersonalTxn, type PfTxnKind, type TitleBooks, txnTitle } from '@/core/personal/transactions'
import { byId } from '@/core/records/lists'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { openRecord, recordHref } from './openRecord'

const KIND_WORDS: Readonly<Record<PfTxnKind, string>> = {
  expense: 'مصروف',
  income: 'دخل',
  transfer: 'تحويل بين حساباتك',
  lend: 'سلّفت شخصًا',
  borrow: 'استلفت من شخص',
  collect: 'ردّ لك شخص سلفته',
  repay: 'رددت سلفة',
}

/**
 * The direction is that of the money, not of gain or loss: lending and repaying go out, borrowing
 * and collecting come in. `txnPreview` compares with the word for incoming money to choose icon
 * and tone, so a change of that word has to be made there too.
 */
const DIRECTION_WORDS: Readonly<Record<PfTxnKind, 'خرج' | 'دخل' | 'حُوّل'>> = {
  expense: 'خرج',
  lend: 'خرج',
  repay: 'خرج',
  income: 'دخل',
  borrow: 'دخل',
  collect: 'دخل',
  transfer: 'حُوّل',
}

/**
 * `after` is for a caller with something left to do, such as leaving a page; the row below passes
 * none.
 */
export function askToDeleteTxn(id: string, after?: () => void): void {
  confirmDelete('حذف هذه الحركة؟', 'تُحذف من حسابها، ويتغير رصيده.', () => deletePfTxn(id), after)
}

/** Without all records it cannot tell what is left to pay of a price, and does not offer to pay it. */
export function txnActions(txn: PersonalTxn, books: TitleBooks): RowRecord {
  const { id } = txn
  const title = txnTitle(txn, books)
  // Undefined both without the records and for a transaction that has no rest. A rest with 200
  // left brings the action, one with 0 left doesn't.
  const rest = books.txns && restOfTxn(txn, books.txns)
  const payRest: RowAction[] = rest?.left
    ? [
        {
          key: 'rest',
          label: 'ادفع الباقي',
          short: 'الباقي',
          icon: 'hand-money',
          tone: 'paid',
          // `restOf` starts a new record that pays the remainder, whereas `id` would open this one
          // for editing.
          onPress: () => openRecord({ restOf: id }),
        },
      ]
    : []
  const edit = editAction(() => openRecord({ id }))
  const deletion = deleteAction(() => askToDeleteTxn(id))
  // Paying the rest takes the leading place while something is owed; otherwise editing fills it,
  // so that side is never empty.
  return {
    title,
    href: recordHref({ id }),
    ...preview(txnPreview(txn, title, books)),
    menu: [...payRest, edit, deletion],
    leading: payRest.length > 0 ? payRest : [edit],
    trailing: [deletion],
  }
}

function txnPreview(txn: PersonalTxn, title: string, { accounts, txns }: TitleBooks): PreviewSpec {
  const { kind, currency, accountId, toAccountId, person, note } = txn
  // An account that is not set or no longer found gives undefined, which the subtitle filters out
  // together with its separator.
  const nameOf = (id: string | undefined) => (id ? byId(accounts).get(id)?.name : undefined)
  const word = DIRECTION_WORDS[kind]
  const cameIn = word === 'دخل'
  const target = kind === 'transfer' ? nameOf(toAccountId) : undefined
  const rest = txns && restOfTxn(txn, txns)
  // Three outcomes: what is left while something is owed, the full price once the rest is paid,
  // and no line at all where the transaction has no rest.
  const restFact = rest?.left
    ? { label: 'الباقي', value: pfMoneyText(rest.left, currency) }
    : rest && { label: 'الثمن', value: pfMoneyText(rest.price, currency) }
  const moved = kind === 'transfer' ? 'card-transfer' : 'round-arrow-right-up'
  return {
    icon: cameIn ? 'round-arrow-left-down' : moved,
    tone: cameIn ? 'paid' : 'accent',
    kicker: KIND_WORDS[kind],
    title,
    subtitle: [nameOf(accountId), target && `إلى ${target}`, person].filter(Boolean).join(' · '),
    date: txn.on,
    facts: [
      { label: word, value: pfMoneyText(txn.amount, currency) },
      ...(restFact ? [restFact] : []),
      ...(note ? [{ label: 'ملاحظة', value: note }] : []),
    ],
  }
}

/** What a row can do with its account of the personal space. */
import { router } from 'expo-router'

import { archivePfAccount, deletePfAccount } from '@/books/personal/accounts'
import type { PersonalAccount } from '@/core/personal/accounts'
import { pfMoneyText } from '@/core/personal/moneyText'
import type { MoneyAmount } from '@/core/values/money'
import { custodyWords, kindAndCurrency } from '@/features/personal/accounts/accountWords'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { openRecord } from './openRecord'
import { runOrTell } from './runOrTell'

export const archiveWord = ({ archived }: Pick<PersonalAccount, 'archived'>) =>
  archived ? 'أعده من الأرشيف' : 'أرشفة الحساب'

export function askToDeleteAccount({ id, name }: PersonalAccount, after?: () => void): void {
  confirmDelete(
    `حذف «${name}»؟`,
    'يُحذف الحساب نهائيًا. الحساب الذي عليه حركات يُؤرشف بدلًا من ذلك.',
    () => deletePfAccount(id),
    after,
  )
}

export function accountActions(account: PersonalAccount, balance: MoneyAmount): RowRecord {
  const { id, name, archived } = account
  // An archived account offers no new records, while editing, restoring and deleting stay in its
  // menu. The order from `quickActions` matters, because the first two also become the leading
  // actions: an ordinary account leads with expense and income, and its transfer is found in the
  // menu alone.
  const quick = archived ? [] : quickActions(account)
  const edit = editAction(
    () => router.push({ pathname: '/personal/account-form', params: { id } }),
    'تعديل الحساب',
  )
  const archive: RowAction = {
    key: 'archive',
    label: archiveWord(account),
    short: archived ? 'إعادة' : 'أرشفة',
    icon: 'archive',
    tone: 'neutral',
    // Runs without a question, since the same action undoes it. The new state is the opposite of
    // the one the row was built with.
    onPress: () => runOrTell(() => archivePfAccount(id, !archived)),
  }
  return {
    title: name,
    href: { pathname: '/personal/account/[id]', params: { id } },
    ...preview(accountPreview(account, balance)),
    menu: [...quick, edit, archive, deleteAction(() => askToDeleteAccount(account), 'حذف الحساب')],
    leading: quick.slice(0, 2),
    trailing: [archive],
  }
}

/**
 * What can be done depends on whose money it is. Money held for someone comes in as income with
 * that person as payee. Money given to someone is filled by a transfer and spent from there. An
 * account without custody gets expense, income and transfer.
 */
function quickActions({ id, custody }: PersonalAccount): RowAction[] {
  const cameIn = { icon: 'hand-money', tone: 'paid' } as const
  // Spending is an expense from this account in all three cases; the wording differs, and the
  // ordinary account sets a key of its own.
  const spend = (label: string, short: string, key = 'spent'): RowAction => ({
    key,
    label,
    short,
    icon: 'cart-large-2',
    onPress: () => openRecord({ kind: 'expense', account: id }),
  })

  if (custody?.side === 'held') {
    const receive = () => openRecord({ kind: 'income', account: id, payee: custody.person })
    return [
      { key: 'in', label: 'استلمت منه', short: 'استلمت', ...cameIn, onPress: receive },
      spend('صرفت منه', 'صرفت'),
    ]
  }
  // Any side other than `held` is treated as given here, while `balanceWord` treats any side other
  // than `given` as held. A third side would need a case in both.
  if (custody) {
    // Handing money over leaves it the user's own, so it is a transfer and not an expense. The
    // source account is left for the form to settle.
    const give = () => openRecord({ kind: 'transfer', to: id })
    return [
      { key: 'give', label: 'أعطيته', short: 'أعطيته', ...cameIn, onPress: give },
      spend('صرف منه', 'صرف'),
    ]
  }
  const earn = () => openRecord({ kind: 'income', account: id })
  const transfer = () => openRecord({ kind: 'transfer', account: id })
  return [
    spend('صرفت منه', 'مصروف', 'expense'),
    { key: 'income', label: 'دخل فيه', short: 'دخل', ...cameIn, onPress: earn },
    { key: 'transfer', label: 'حوّلت منه', short: 'تحويل', icon: 'card-transfer', onPress: transfer },
  ]
}

/**
 * For an account without custody the word replaces the minus sign, as the preview shows the
 * absolute amount: -40 reads as overdrawn by 40, in the tone of debt.
 */
function balanceWord({ custody }: PersonalAccount, balance: MoneyAmount): string {
  if (custody) return custody.side === 'given' ? 'بقي عنده من مالك' : 'بقي عندك من ماله'
  return balance < 0 ? 'مكشوف بمقدار' : 'فيه الآن'
}

function accountPreview(account: PersonalAccount, balance: MoneyAmount): PreviewSpec {
  const { currency, custody, archived } = account
  return {
    icon: custody ? 'hand-shake' : 'wallet-money',
    tone: balance < 0 ? 'debt' : 'accent',
    kicker: custody ? 'عهدة' : kindAndCurrency(account),
    title: account.name,
    subtitle: custodyWords(account),
    facts: [{ label: balanceWord(account, balance), value: pfMoneyText(Math.abs(balance), currency) }],
    status: archived ? { text: 'مؤرشف' } : undefined,
  }
}

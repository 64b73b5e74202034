/*
 * Draws one money record as a panel row. `txnDirection` decides from the record and the optional
 * register account whether money came in, went out or merely moved, and that choice sets the tone
 * and, for a transfer, which of its two amounts is drawn. The title is worked out first because
 * `metaLine` leaves out a category that would repeat it. `RestLine` adds a line below for a
 * purchase paid in parts, and stays empty without the full list of records.
 */
import { StyleSheet, View } from 'react-native'

import type { PersonalAccount } from '@/core/personal/accounts'
import type { PersonalCategory } from '@/core/personal/categories'
import { pfFigure } from '@/core/personal/moneyText'
import { restDueWords, restOfTxn } from '@/core/personal/rests'
import { type PersonalTxn, txnTitle } from '@/core/personal/transactions'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { formatDayShort } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { txnActions } from '@/features/personal/rowActions/txnActions'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { PfMoney } from './PfMoney'
import { PfTile } from './PfTile'
import { txnDirection, txnIcon } from './txnLook'

/**
 * `TxnRow` gathers these from its remaining props and hands them on whole to the title and the
 * actions.
 */
type Books = {
  readonly accounts: Rows<PersonalAccount>
  readonly categories: Rows<PersonalCategory>
  /** All of them: for rests, and for the purchases that they belong to. */
  readonly txns?: Rows<PersonalTxn>
}

type TxnRowProps = Books & {
  txn: PersonalTxn
  /** The account whose register the row stands in. */
  from?: RecordId
  /**
   * When false, `metaLine` leaves the day out of the subtitle.
   */
  showDate?: boolean
  /** What that account held once the record was counted. */
  after?: { readonly value: MoneyAmount; readonly currency: string }
}

/** One record of the personal space, wherever records are listed. */
export function TxnRow({ txn, from, showDate = true, after, ...books }: TxnRowProps) {
  const { c } = useTheme()
  const direction = txnDirection(txn, from)
  // Only a transfer has a second amount. For the exchange of 100 USD into 480 LYD, the register of
  // the receiving account shows 480 LYD, while that of the sending account, or a list with no
  // `from`, shows 100 USD. Other inflows, such as income, keep `amount`.
  const arrives = txn.kind === 'transfer' && direction === 'in'
  // Covers each value of `TxnDirection`, so a new one must get its colour here too.
  const tone = { in: c.paid, out: c.ink, move: c.inkSoft }[direction]
  const title = txnTitle(txn, books, from)
  return (
    <PanelRow
      recordId={txn.id}
      record={txnActions(txn, books)}
      leading={<PfTile icon={txnIcon(txn, books.categories, books.txns)} size={40} />}
      title={title}
      subtitle={metaLine(txn, title, books, from, showDate)}
      below={<RestLine txn={txn} txns={books.txns} />}
      trailing={
        <View style={styles.money}>
          <PfMoney
            value={arrives ? (txn.toAmount ?? txn.amount) : txn.amount}
            currency={arrives ? (txn.toCurrency ?? txn.currency) : txn.currency}
            tone={tone}
          />
          {after && (
            <Muted size={11}>
              {'الرصيد '}
              <Num size={11} tone={c.muted}>
                {pfFigure(after.value, after.currency)}
              </Num>
            </Muted>
          )}
        </View>
      }
    />
  )
}

/**
 * Builds the subtitle from up to three parts: category, account and day.
 */
function metaLine(
  txn: PersonalTxn,
  title: string,
  { accounts, categories }: Books,
  from: RecordId | undefined,
  showDate: boolean,
): string {
  const isTransfer = txn.kind === 'transfer'
  // An id that is no longer found gives undefined, and the part is dropped instead of showing a
  // raw id.
  const category = txn.categoryId ? byId(categories).get(txn.categoryId)?.name : undefined
  const account = txn.accountId ? byId(accounts).get(txn.accountId)?.name : undefined
  // Parts that do not apply come out falsy and are filtered before the join, so no stray separator
  // is left. A transfer keeps at most its day. Inside a register the account is omitted, since the
  // reader is already in it. Without an account name, a record with a person is described as a
  // debt that stood before.
  return [
    !isTransfer && category !== title && category,
    !isTransfer && !from && (account ?? (txn.person && 'دين قائم من قبل')),
    showDate && formatDayShort(txn.on),
  ]
    .filter(Boolean)
    .join(' · ')
}

/** Of a purchase that was begun with a down payment. */
function RestLine({ txn, txns }: { txn: PersonalTxn; txns: Rows<PersonalTxn> }) {
  const { c } = useTheme()
  // Needs the other records, as the later payments towards the price are found among them.
  const rest = txns && restOfTxn(txn, txns)
  if (!rest) return null
  // Price and rest are both written in the currency of the purchase.
  const figure = (amount: MoneyAmount) => pfFigure(amount, txn.currency)
  return (
    <Text size={12} numberOfLines={1} tone={rest.left > 0 ? c.warn : c.paid}>
      {rest.left > 0
        ? `عربون من ${figure(rest.price)}، الباقي ${figure(rest.left)} ${restDueWords(txn)}`.trimEnd()
        : `دُفع الثمن كاملًا ${figure(rest.price)}`}
    </Text>
  )
}

const styles = StyleSheet.create({ money: { alignItems: 'flex-end' } })

/** The register of one account: what it holds, and every record that moved it, with the balance after each. */
import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { archivePfAccount } from '@/books/personal/accounts'
import type { PersonalAccount } from '@/core/personal/accounts'
import { accountRegister, type RegisterRow } from '@/core/personal/balances'
import { custodyViews } from '@/core/personal/custody'
import { type PfRateBook, rateOn } from '@/core/personal/rates'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { ActionTiles } from '@/features/personal/pieces/ActionTiles'
import { MissingRates } from '@/features/personal/pieces/MissingRates'
import { TxnRow } from '@/features/personal/pieces/TxnRow'
import { archiveWord } from '@/features/personal/rowActions/accountActions'
import { runOrTell } from '@/features/personal/rowActions/runOrTell'
import { useCurrentDay } from '@/store/views/currentDay'
import { type PersonalBooks, usePersonalBooks, useRateBook } from '@/store/views/personal'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { PanelEmpty } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { MoreMenu } from '@/ui/rows/menu'
import { accountTiles } from './accountTiles'
import { kindAndCurrency } from './accountWords'
import { BalanceCard } from './BalanceCard'
import { ReconcileSheet } from './ReconcileSheet'

/**
 * Both the books and the rates have to be there before the id is looked up, so a page still
 * loading shows a bare title and is not mistaken for a missing account. An id that matches nothing
 * gets the empty state with a way out.
 */
export function AccountPage({ id }: { id: RecordId }) {
  const books = usePersonalBooks()
  const rates = useRateBook()
  if (!books || !rates) return <StatePage title="الحساب" />
  const account = byId(books.pfAccounts).get(id)
  // Keyed by id, so that going from one account to another mounts a new Register. Without the key,
  // an open reconcile sheet and the number typed in it would carry over to the next account.
  if (account) return <Register key={id} account={account} books={books} rates={rates} />
  return (
    <StatePage
      title="الحساب"
      empty={{
        icon: 'wallet',
        title: 'هذا الحساب غير موجود',
        body: 'ربما حُذف من جهاز آخر.',
        action: 'الحسابات',
        // Replaced and not pushed, so that going back does not land on the missing account again.
        onAction: () => router.replace('/customers'),
      }}
    />
  )
}

type RegisterProps = { account: PersonalAccount; books: PersonalBooks; rates: PfRateBook }

/**
 * Defined once outside the component, so that the list gets the same function at each render.
 */
const keyOf = ({ txn }: RegisterRow) => txn.id

/**
 * Joins the register to what surrounds it: one balance, worked out here, feeds the card, the tiles
 * and the reconcile sheet, so the three cannot disagree.
 */
function Register({ account, books, rates }: RegisterProps) {
  const { pfAccounts: accounts, pfCategories: categories, pfTxns: txns } = books
  const { id, currency, archived } = account
  const today = useCurrentDay()
  const [isReconciling, setReconciling] = useState(false)
  // Depends on the account and the records alone, so opening or closing the sheet does not walk
  // the register again.
  const rows = useMemo(() => accountRegister(account, txns), [account, txns])
  // The view is built for a list, so the account goes in alone and the first result is taken. An
  // ordinary account gives undefined, and the card then leaves the custody figures out.
  const custody = useMemo(
    () => (account.custody ? custodyViews([account], txns)[0] : undefined),
    [account, txns],
  )
  // Relies on the register putting the latest record first: its balance after is what the account
  // holds now. With no records there is no first row, and an opening of 5_000 is the balance
  // itself.
  const balance = rows[0]?.after ?? account.opening
  const rate = rateOn(rates, currency, today)

  const head = (
    <View style={styles.blocks}>
      <BalanceCard account={account} balance={balance} home={rates.home} rate={rate} custody={custody} />
      {!rate && <MissingRates codes={[currency]} what="فلا يدخل رصيده في المجموع" />}
      {!archived && <ActionTiles items={accountTiles(account, balance)} />}
    </View>
  )
  return (
    <Screen>
      <PageHeader
        title={account.name}
        subtitle={`${kindAndCurrency(account)}${archived ? ' · مؤرشف' : ''}`}
        back
        action={<AccountMenu account={account} onReconcile={() => setReconciling(true)} />}
      />
      <PanelList
        rows={rows}
        keyOf={keyOf}
        head={head}
        panel={{ title: 'الحركات', icon: 'bill-list' }}
        empty={
          <PanelEmpty
            title="لا حركة على هذا الحساب بعد"
            body="كل مصروف ودخل وتحويل يمر به يظهر هنا مع رصيده بعده."
          />
        }
      >
        {({ txn, after }) => (
          <TxnRow
            txn={txn}
            accounts={accounts}
            categories={categories}
            txns={txns}
            from={id}
            after={{ value: after, currency }}
          />
        )}
      </PanelList>
      <ReconcileSheet
        visible={isReconciling}
        account={account}
        balance={balance}
        onClose={() => setReconciling(false)}
      />
    </Screen>
  )
}

/**
 * Offered for archived accounts too, unlike the tiles, since this is where one is brought back.
 */
function AccountMenu({ account, onReconcile }: { account: PersonalAccount; onReconcile: () => void }) {
  const { id, archived } = account
  const edit = () => router.push({ pathname: '/personal/account-form', params: { id } })
  return (
    <MoreMenu
      items={[
        { key: 'edit', label: 'تعديل الحساب', icon: 'pen-new-square', onPress: edit },
        { key: 'reconcile', label: 'طابق الرصيد', icon: 'scale', onPress: onReconcile },
        {
          key: 'archive',
          label: archiveWord(account),
          icon: 'archive',
          // Sends the opposite of the present state: an archived account passes false and returns
          // to use, a live one passes true.
          onPress: () => runOrTell(() => archivePfAccount(id, !archived)),
        },
      ]}
    />
  )
}

const styles = StyleSheet.create({ blocks: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 } })

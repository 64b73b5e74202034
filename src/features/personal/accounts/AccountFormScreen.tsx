/** Opens an account of the personal space, or changes one. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { archivePfAccount, savePfAccount } from '@/books/personal/accounts'
import type { PersonalAccount } from '@/core/personal/accounts'
import type { PersonalTxn } from '@/core/personal/transactions'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { archiveWord, askToDeleteAccount } from '@/features/personal/rowActions/accountActions'
import { runOrTell } from '@/features/personal/rowActions/runOrTell'
import { usePersonalBooks, usePersonalCurrencies } from '@/store/views/personal'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { MoreMenu } from '@/ui/rows/menu'
import { AccountFields } from './AccountFields'
import { type AccountStart, accountFormOf, accountInputOf, isWhole } from './accountForm'

/**
 * Apart from the id, all that the address carries is a starting value and travels on as `start`.
 */
export type AccountAddress = AccountStart & { readonly id?: RecordId }

/** Without an id, or with one that no account has any more, it opens a new one. */
export function AccountFormScreen({ id, ...start }: AccountAddress) {
  const books = usePersonalBooks()
  // The form must not mount before the books are there. It keeps the account it first gets, so an
  // existing one would open as new and stay so.
  if (!books) return <StatePage title="حساب" />
  const account = id ? byId(books.pfAccounts).get(id) : undefined
  // A single transaction is enough to fix the currency. A new account has none and stays free.
  const isUsed = account !== undefined && books.pfTxns.some(namesAccount(account.id))
  // The key mounts the form afresh for another id; otherwise it would go on with the account it
  // kept in its state.
  return <EditedAccount key={id ?? ''} stored={account} isUsed={isUsed} start={start} />
}

/**
 * Both ends count, so an account that has only received transfers is in use as well.
 */
const namesAccount = (id: RecordId) => (txn: PersonalTxn) => txn.accountId === id || txn.toAccountId === id

type EditedAccountProps = { stored: PersonalAccount | undefined; isUsed: boolean; start: AccountStart }

function EditedAccount({ stored, isUsed, start }: EditedAccountProps) {
  // The form keeps what it opened with, also when the account changes on another device.
  const [saved] = useState(stored)
  const { home } = usePersonalCurrencies()
  // The last argument tells forms apart: an existing account by its id, a new one by its starting
  // values. One started with `custody: '1'` thus has another key than one started plainly.
  const {
    fields: form,
    type: change,
    isTyped,
  } = useTypedFields(
    () => accountFormOf(saved, home, start),
    `personal account ${saved?.id ?? JSON.stringify(start)}`,
  )
  const { isBusy, error, submit } = useSubmit()
  const leave = useLeaveQuestion(isTyped)

  const save = () =>
    submit(async () => {
      // The account as it was when the form opened goes along with the fields, not the one that
      // may have changed since.
      const id = await savePfAccount(accountInputOf(form, saved))
      // Reached only when the save has succeeded; a failure leaves the user on the form. After a
      // change it goes back. A new account's page takes the place of the form, so that going back
      // from there does not lead to the form again.
      leave(() => (saved ? goBack() : router.replace({ pathname: '/personal/account/[id]', params: { id } })))
    })

  // The button stays disabled until `isWhole` accepts the form, and a refused save is told right
  // above it.
  const bar = (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={!isWhole(form)} onPress={save}>
        {saved ? 'احفظ التعديل' : 'أضف الحساب'}
      </Button>
    </FormBar>
  )
  // A new account has no menu. For an existing one the menu takes the present record, so that
  // archiving turns round its present state, and falls back on the kept one if the record is gone.
  // Custody comes first only for a new account that was started as such.
  return (
    <Screen>
      <PageHeader
        title={saved ? 'تعديل الحساب' : 'حساب جديد'}
        back
        action={saved && <AccountMenu account={stored ?? saved} leave={leave} />}
      />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        <AccountFields
          form={form}
          change={change}
          isNew={!saved}
          isUsed={isUsed}
          asksWhose={!saved && start.custody === '1'}
        />
      </FormScroll>
    </Screen>
  )
}

/**
 * `leave` is the form's own, so the ways out through the menu pass the same question about typed
 * changes as the others.
 */
type AccountMenuProps = { account: PersonalAccount; leave: (way: () => void) => void }

function AccountMenu({ account, leave }: AccountMenuProps) {
  // One action for both directions: an archived account is brought back, any other is archived.
  // The form is left only once that is written.
  const archive = () => archivePfAccount(account.id, !account.archived).then(() => leave(goBack))
  // Replaces the form rather than going back, since the page before it could be that of the
  // deleted account.
  const toAccounts = () => leave(() => router.replace('/customers'))
  return (
    <MoreMenu
      items={[
        {
          key: 'archive',
          label: archiveWord(account),
          icon: 'archive',
          // The function itself is handed over, not its promise, so `runOrTell` starts the work.
          onPress: () => runOrTell(archive),
        },
        {
          key: 'delete',
          label: 'حذف الحساب',
          icon: 'trash-bin-trash',
          danger: true,
          // `toAccounts` is only passed along here; choosing the item does not leave the page by
          // itself.
          onPress: () => askToDeleteAccount(account, toAccounts),
        },
      ]}
    />
  )
}

const styles = StyleSheet.create({ page: { gap: 14, paddingHorizontal: 16, paddingBottom: 24 } })

/** The form of one record. What a coffee needs comes first: its amount, and a tap on a picture. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { pfCurrency } from '@/core/personal/currencies'
import { pfMoneyText } from '@/core/personal/moneyText'
import { atRate } from '@/core/personal/rates'
import { DEBT_KINDS, type PfTxnKind } from '@/core/personal/transactions'
import { docRef } from '@/core/records/attachment'
import { formatDayShort } from '@/core/values/days'
import { Attachments } from '@/features/attachments/Attachments'
import { CategoryChips } from '@/features/personal/pieces/CategoryChips'
import { loanHref } from '@/features/personal/rowActions/openRecord'
import { askToDeleteTxn } from '@/features/personal/rowActions/txnActions'
import type { PersonalBooks } from '@/store/views/personal'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { Card } from '@/ui/page/Card'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Picker } from '@/ui/pickers/Picker'
import { MoreMenu } from '@/ui/rows/menu'
import { Muted } from '@/ui/text/Muted'
import { categoriesByUse } from './categoryUse'
import { AccountFields } from './MoneyFields'
import { hasMore, MoreFields } from './MoreFields'
import { KIND_OPTIONS, recordTitle } from './recordKinds'
import type { RecordEditing } from './useRecordForm'

type RecordFormProps = { editing: RecordEditing; lists: PersonalBooks }

/**
 * Lays out the form in the order amount, purpose, accounts and extras, leaving out what the
 * subject already settles. Saving, the busy state and the error come from editing, so this
 * component only decides what is shown.
 */
export function RecordForm({ editing, lists }: RecordFormProps) {
  const { subject, form, isBusy, error, save, leave } = editing
  const { saved, payment, rest } = subject
  // A bill's payment or a remainder fixes the kind, so its picker is hidden. A saved record
  // arrives with neither of the two set, and its kind stays open to change.
  const isSubjectGiven = payment !== undefined || rest !== undefined
  // Starts unfolded when there is something to see. The check that follows runs on every render
  // but only ever unfolds: once showsMore is true it stays so, even after the fields are emptied.
  const [showsMore, setShowsMore] = useState(() => hasMore(form))
  // What comes back after a reload must not be saved unseen.
  if (!showsMore && hasMore(form)) setShowsMore(true)

  // Passed to the scroll view as its footer, apart from the card with the fields.
  const bar = (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={isBusy} onPress={save}>
        {saved ? 'احفظ التعديل' : 'احفظ'}
      </Button>
    </FormBar>
  )
  return (
    <Screen>
      <PageHeader
        title={recordTitle(form.kind, saved !== undefined)}
        subtitle={aboutWhat(subject)}
        back
        action={
          saved && (
            <MoreMenu
              items={[
                {
                  key: 'delete',
                  label: 'حذف',
                  icon: 'trash-bin-trash',
                  danger: true,
                  // Going back is wrapped in leave and handed over as a callback, so it isn't run
                  // by the tap itself.
                  onPress: () => askToDeleteTxn(saved.id, () => leave(goBack)),
                },
              ]}
            />
          )
        }
      />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        <Card style={styles.card}>
          {!isSubjectGiven && <KindField editing={editing} />}
          <AmountField editing={editing} />
          {!payment && <WhatFor editing={editing} lists={lists} />}
          <AccountFields editing={editing} />
          {showsMore ? (
            <MoreFields editing={editing} />
          ) : (
            <TextLink label="تفاصيل إضافية" onPress={() => setShowsMore(true)} />
          )}
          <Attachments variant="inline" recordRef={docRef('pftxn', form.id)} />
        </Card>
      </FormScroll>
    </Screen>
  )
}

/**
 * The subtitle names the bill and its due day, or what is left of a purchase: with a price of 100
 * and 40 still open it reads as 40 left of 100, both in the purchase's own currency. A plain
 * record has no subtitle.
 */
function aboutWhat({ payment, rest }: RecordEditing['subject']): string | undefined {
  if (payment) return `${payment.bill.name} · ${formatDayShort(payment.due)}`
  return (
    rest &&
    `الباقي ${pfMoneyText(rest.left, rest.txn.currency)} من ${pfMoneyText(rest.price, rest.txn.currency)}`
  )
}

/**
 * Changing the kind has two outcomes. A new record that becomes a debt moves on to the loan page
 * with what was typed; in all other cases the form stays and only its kind changes.
 */
function KindField({ editing: { subject, form, change, leave, hasNewFiles } }: { editing: RecordEditing }) {
  const choose = (kind: PfTxnKind) => {
    // The list also tells of what was chosen already, which must not take away the category.
    if (kind === form.kind) return
    // Saved records are excepted: they take a debt kind in place, since leaving for the loan page
    // would begin a new one.
    if (!subject.saved && DEBT_KINDS.has(kind)) {
      // The payee is handed over as the person, as a debt has a person where other kinds have a
      // payee. In the other branch the category is emptied because expense and income have
      // separate ones, and the rate is dropped with it.
      const { payee, accountId: account, amount, on, note } = form
      // Replaces this page instead of adding one, so going back from the loan page doesn't return
      // to the abandoned form.
      const goOn = () => router.replace(loanHref(kind, { person: payee.trim(), account, amount, on, note }))
      // All that was typed goes along. Files can't, so the user is asked about them.
      if (hasNewFiles) goOn()
      else leave(goOn)
    } else change({ kind, categoryId: '', rate: undefined })
  }
  return (
    <Picker
      title="ماذا حدث؟"
      flow={false}
      value={form.kind}
      options={KIND_OPTIONS}
      showLeading
      onChange={choose}
    />
  )
}

/**
 * The currency in the label comes from money, so it follows the chosen account or debt currency.
 */
function AmountField({ editing }: { editing: RecordEditing }) {
  const { subject, form, change, money, books } = editing
  const { home } = books.rates
  const mayFocus = useArrivalFocus()
  const { currency, amount, rate, formerHome } = money
  // The converted amount is shown only when it would be right and useful: not for a transfer, not
  // in the home currency itself, and not before both a rate and an amount above zero are there.
  // With a formerHome the rate is against an earlier home currency, so labelling the result with
  // today's would be wrong.
  const isForeign =
    form.kind !== 'transfer' && currency !== home && !formerHome && rate !== undefined && amount > 0
  // The keyboard opens by itself only for a new record, and only when useArrivalFocus allows it; a
  // saved one is opened to be read first.
  return (
    <Field
      label={`المبلغ (${pfCurrency(currency).symbol})`}
      hint={isForeign ? `يعادل ${pfMoneyText(atRate(amount, rate), home)}` : undefined}
    >
      <NumericInput
        autoFocus={!subject.saved && mayFocus}
        placeholder="0"
        value={form.amount}
        onChangeText={(text) => change({ amount: text })}
        style={styles.amount}
      />
    </Field>
  )
}

/** The category and the other side: what most people remember of a payment. */
function WhatFor({ editing, lists }: RecordFormProps) {
  // Has three forms: a person for debts, categories with a payee for expense and income, and
  // nothing for a transfer.
  const { subject, form, change } = editing
  const { kind, categoryId } = form
  // They keep their places while the form is open, and don't jump when a record arrives from elsewhere.
  const [order] = useState(() => ({ lists, keep: subject.saved?.categoryId }))
  // Debts are written to form.person, not form.payee, so a name typed in one field doesn't show up
  // in the other.
  if (DEBT_KINDS.has(kind)) {
    return (
      <Field label="الشخص">
        <Input placeholder="الاسم" value={form.person} onChangeText={(person) => change({ person })} />
      </Field>
    )
  }
  // From here on kind is narrowed to expense or income, the two that categoriesByUse is asked for.
  if (kind !== 'expense' && kind !== 'income') return null
  // Takes the lists kept at opening, not the current ones from the props. A category added
  // elsewhere therefore appears only after the form is opened again. The saved record's category
  // is passed along as the one to keep.
  const categories = categoriesByUse(order.lists.pfCategories, order.lists.pfTxns, kind, order.keep)
  return (
    <>
      <View style={styles.chips}>
        <Muted bold size={12}>
          التصنيف
        </Muted>
        <CategoryChips
          categories={categories}
          chosen={categoryId}
          onChoose={(id) => change({ categoryId: id })}
          inset={CARD_PADDING}
        />
      </View>
      <Field label={kind === 'expense' ? 'لمن أو لماذا؟' : 'ممن أو لماذا؟'}>
        <Input
          placeholder="اختياري"
          maxLength={120}
          value={form.payee}
          onChangeText={(payee) => change({ payee })}
        />
      </Field>
    </>
  )
}

/**
 * The card's padding and the inset of the category chips share this number; change it here so that
 * both stay equal.
 */
const CARD_PADDING = 16

const styles = StyleSheet.create({
  page: { paddingHorizontal: 16, paddingBottom: 24 },
  card: { gap: 14, padding: CARD_PADDING },
  amount: { minHeight: 58, fontSize: 28 },
  chips: { gap: 6 },
})

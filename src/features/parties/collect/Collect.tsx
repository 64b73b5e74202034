/** The first step of taking money: who pays. */
import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet } from 'react-native'

import { upsertCustomer } from '@/books/parties/customers'
import { searchCustomers } from '@/books/parties/searchParties'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { documentName } from '@/core/sales/invoice'
import { formatDay } from '@/core/values/days'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { AccountPaymentSheet } from '@/features/parties/AccountPaymentSheet'
import { useCapabilities } from '@/store/team/capabilities'
import { useCustomers } from '@/store/views/lists'
import { useDebtors, useNamelessDebts } from '@/store/views/parties'
import { useSetting, useWords } from '@/store/views/settings'
import { Input } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { alertRefusal } from '@/ui/notices/refusals'
import { EmptyState } from '@/ui/page/EmptyState'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Avatar } from '@/ui/panels/Avatar'
import { PanelList } from '@/ui/panels/PanelList'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useSearch } from '@/ui/pickers/useSearch'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { namelessPayer, type Payer, payersAmong } from './payers'

const TITLE = 'قبض دفعة'

/**
 * Kept outside the component, so the list is given the same function on every render.
 */
const owedOf = ({ owed }: Payer) => owed

/**
 * Takes the place of the whole page for somebody without `managePayments`.
 */
const NOT_HIS_TO_TAKE = {
  icon: 'lock',
  title: 'قبض الدفعات ليس ضمن صلاحياتك',
  body: 'يستطيع صاحب النشاط أو الشريك تغيير صلاحياتك من «الفريق».',
} as const

/** With a `payerId` the question is answered already, and the page only carries his payment. */
export function Collect({ payerId }: { payerId?: RecordId }) {
  const { managePayments } = useCapabilities()
  const debtors = useDebtors()
  // The search runs over all customers, not only those who owe, so a payment in advance can be
  // taken as well.
  const { text, setText, typed, found } = useSearch(searchCustomers, useCustomers(), '')
  // `payerId` only seeds this state; when the prop changes later, the chosen payer stays as he is.
  const [chosenId, setChosenId] = useState(payerId)
  const mayFocus = useArrivalFocus()
  const isSearching = typed !== ''
  // `NO_ROWS` is one shared constant. A literal `[]` would be a new array on every render and
  // would make the memo below run each time.
  const nameless = useNamelessDebts() ?? NO_ROWS
  // Stays undefined until the debtors are there, and the tour below waits for it too. Without a
  // search the nameless sales are appended after the sorted accounts, not sorted in among them:
  // accounts owing 5 and 8 with a nameless sale of 20 give 8, 5, 20.
  const payers = useMemo(() => {
    if (!debtors) return undefined
    // The `?? []` matters while a search has no result yet: `payersAmong` takes a missing `found`
    // for no search at all, and would list every debtor under the typed text.
    return isSearching
      ? payersAmong(debtors, found ?? [])
      : [...payersAmong(debtors), ...nameless.map(namelessPayer)]
  }, [debtors, nameless, isSearching, found])

  // Stands below the hooks, since React needs the same hooks to run on every render. Until the
  // debtors are there the page itself is drawn, and the payment sheet is held back by its own
  // check of `managePayments`.
  if (debtors && !managePayments) return <StatePage title={TITLE} empty={NOT_HIS_TO_TAKE} />

  // For a nameless sale `id` is the sale's own id and not a customer's, so it must go to the
  // invoice page and never into `chosenId`, which the payment sheet reads as a customer.
  const choose = ({ id, sale }: Payer) =>
    sale ? router.push({ pathname: '/invoice/[id]', params: { id, collect: '1' } }) : setChosenId(id)

  // The id that the save resolves with becomes the chosen payer, which opens his payment sheet at
  // once. A refusal is shown instead, and the choice and the typed text stay as they were.
  const addPayer = () => upsertCustomer({ name: typed }).then(setChosenId, alertRefusal)

  // With a `payerId` there is no list that the user came from here, so closing the sheet leaves
  // the page too. Otherwise the list is there again for the next payer.
  const closePayment = () => {
    setChosenId(undefined)
    if (payerId) goBack()
  }

  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="من يدفع؟" back />
      <TourAnchor id="collect.all" style={styles.search}>
        <Input
          flow={false}
          autoFocus={mayFocus && !payerId}
          aria-label="ابحث بالاسم أو الرقم"
          placeholder="ابحث بالاسم أو الرقم"
          returnKeyType="search"
          autoComplete="off"
          value={text}
          onChangeText={setText}
        />
      </TourAnchor>
      <TourAnchor id={isSearching ? 'collect.found' : 'collect.debtors'} style={styles.rest}>
        <PanelList
          rows={payers}
          keyOf={({ id }) => id}
          amountOf={owedOf}
          head={
            !isSearching && payers?.length ? (
              <Muted style={styles.caption}>عليهم ديون، الأكبر أولًا</Muted>
            ) : null
          }
          empty={<Nobody typed={typed} onAdd={addPayer} />}
        >
          {(payer) => <PayerRow payer={payer} onPress={() => choose(payer)} />}
        </PanelList>
      </TourAnchor>
      {chosenId && managePayments && <AccountPaymentSheet customerId={chosenId} onClose={closePayment} />}
      {payers && <ModuleTour id="collect" />}
    </Screen>
  )
}

/**
 * A sale is told by its document name and day, an account by its phone where it has one. The
 * amount is left out at zero, as for a customer who was found by a search and owes nothing.
 */
function PayerRow({ payer: { name, phone, owed, sale }, onPress }: { payer: Payer; onPress: () => void }) {
  const { c } = useTheme()
  const dateFormat = useSetting('dateFormat')
  return (
    <PanelRow
      title={name}
      accessibilityLabel={sale ? `${name}، ${documentName(sale)}` : name}
      onPress={onPress}
      leading={<Avatar name={name} size={38} />}
      subtitle={
        sale
          ? `${documentName(sale)} · ${formatDay(sale.date, dateFormat)}`
          : phone && (
              <Num size={12.5} tone={c.muted}>
                {phone}
              </Num>
            )
      }
      trailing={
        <>
          {owed > 0 && <Amount value={owed} tone={c.debt} />}
          <LineIcon name="forward" size={16} color={c.muted} />
        </>
      }
    />
  )
}

function Nobody({ typed, onAdd }: { typed: string; onAdd: () => void }) {
  const { customer } = useWords()
  if (typed) {
    // Adding is offered only when the text holds a letter of some script: "Ali 2" can become a
    // customer, while "0912" is taken for a number that was not found and gets no button.
    return (
      <EmptyState
        icon="zoom"
        title={`لا يوجد ${customer} بهذا الاسم`}
        body="جرّب جزءًا من الاسم، أو رقم الهاتف."
        action={/\p{L}/u.test(typed) ? `أضف «${typed}»` : undefined}
        onAction={onAdd}
      />
    )
  }
  // Without a search an empty list means that there is neither an owing account nor a nameless
  // debt, so the text points to a payment in advance.
  return (
    <EmptyState icon="tick" title="لا أحد عليه دين" body={`ابحث عن ال${customer} بالاسم لتسجّل دفعة مقدّمة.`} />
  )
}

const styles = StyleSheet.create({
  search: { paddingHorizontal: 16, paddingBottom: 12 },
  rest: { flex: 1 },
  caption: { paddingHorizontal: 16, marginBottom: 8 },
})

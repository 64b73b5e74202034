/*
 * Lets the user find a customer by name or phone number, or enter a new name, and hands the choice
 * to the owner of the sheet. The typed text drives the search, and a customer whom it names, or
 * nearly names, is lifted to the top of the results. A tap on a row, a new name, the submit key
 * and a customer just added all end in the same pick function, which informs the owner first and
 * the choice flow after. Debts are looked up by customer id and passed to the rows.
 */
import { memo, useCallback, useEffect, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

import { customerCalled } from '@/books/parties/customers'
import { searchCustomers } from '@/books/parties/searchParties'
import type { DebtorRow } from '@/core/parties/debtors'
import type { CustomerRecord } from '@/core/parties/parties'
import { typedPhone } from '@/core/records/fieldCleaners'
import { perList } from '@/core/records/lists'
import { partyLine } from '@/core/sales/partyDetails'
import { alikeParty, partyKeys, partyMeant } from '@/core/sales/search'
import { leftToRight } from '@/core/values/arabicText'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { RecordThumb } from '@/features/attachments/photos/RecordPhoto'
import { AddCustomer } from '@/features/parties/customers/AddCustomer'
import { storedRow } from '@/store/state/snapshot'
import { useCustomers } from '@/store/views/lists'
import { useDebtors } from '@/store/views/parties'
import { useChoiceFlow } from '@/ui/flow/useChoiceFlow'
import { ResultRow, SearchResults, SearchSheet, TypedChoice } from '@/ui/pickers/SearchSheet'
import { useSearch } from '@/ui/pickers/useSearch'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Without a record it is a new name, which becomes a customer when its document is saved. */
export type CustomerChoice = { readonly name: string; readonly customer?: CustomerRecord }

type Currency = { decimals: number; symbol: string }

export type CustomerPickerProps = Currency & {
  initialQuery: string
  /** The owner removes the sheet, here as in `onClose`. */
  onPick: (choice: CustomerChoice) => void
  onClose: () => void
  /** False keeps it out of the walk of the "next" key. */
  flow?: boolean
  /** False where only a customer on record will do. */
  allowNew?: boolean
}

/**
 * Turns the list of debtors into a lookup, so that a row finds its debt by id without a search. A
 * customer who is missing from it counts as owing 0.
 */
const debtsOf = perList(
  (debtors: readonly DebtorRow[]) =>
    new Map(debtors.map(({ customerId, remaining }) => [customerId, remaining])),
)

/** The sheet in which a document gets its customer. Beside each one stands what he owes. */
export function CustomerPicker({
  initialQuery,
  onPick,
  onClose,
  flow = true,
  allowNew = true,
  ...currency
}: CustomerPickerProps) {
  const customers = useCustomers()
  const search = useSearch(searchCustomers, customers, initialQuery, partyKeys)
  const { typed, found, isUnfiltered } = search
  // He stands first whose name was typed in full, however it was spelled and however many others the search has found.
  const called = customerCalled(typed)
  // A full match of the name wins; failing that, a customer who is merely alike is taken. The
  // difference matters below: an alike customer still leaves room for a new name, a full match
  // does not.
  const known = called ?? alikeParty(customers, { name: typed })
  // The known customer is put first even if the search did not list him, and is filtered out of
  // the rest so that he appears once. Until the search has an answer there are no rows to put him
  // before.
  const rows = known && found ? [known, ...found.filter(({ id }) => id !== known.id)] : found
  const debts = debtsOf(useDebtors())
  const choice = useChoiceFlow('page')
  // A number is nobody's name yet.
  const phone = typedPhone(typed)
  const [isAdding, setAdding] = useState(false)

  useEffect(() => {
    if (flow) choice.arm(undefined, false, true)
  }, [flow, choice])

  // Kept stable between renders, since it is passed to the memoized rows and a new function would
  // make every one of them render again.
  const pick = useCallback(
    (chosen: CustomerChoice) => {
      onPick(chosen)
      choice.picked()
    },
    [onPick, choice],
  )

  const close = () => {
    choice.closed()
    onClose()
  }

  // Asks the search for its current answer instead of using the rendered rows, which may lag
  // behind fast typing. If nobody is clearly meant, the keyboard just closes: the submit key does
  // not create a customer.
  const submit = async () => {
    const customer = partyMeant(await search.foundNow(), typed, known)
    if (customer) pick({ name: customer.name, customer })
    else Keyboard.dismiss()
  }

  // A typed phone number cannot serve as a name, so it opens the form for a new customer with the
  // number filled in. Other text is picked as a name without a record.
  const added = allowNew && typed !== '' && !called && (
    <TypedChoice
      name={phone ? leftToRight(phone) : typed}
      hint={phone ? 'زبون جديد بهذا الرقم، اكتب اسمه' : 'زبون جديد، يُفتح له حساب عند الحفظ'}
      onPress={() => (phone ? setAdding(true) : pick({ name: typed }))}
    />
  )
  // Above somebody whose name is only spelled otherwise, or whose number is still being typed, it would be taken for him.
  const standsLast = known || phone

  return (
    <SearchSheet
      title="اختر الزبون"
      placeholder="ابحث بالاسم أو رقم الهاتف"
      text={search.text}
      onChangeText={search.setText}
      onSubmit={submit}
      onClose={close}
    >
      {!standsLast && added}
      <SearchResults
        rows={rows}
        heading={isUnfiltered ? 'آخر من أضفت' : undefined}
        last={standsLast && added}
        empty={isUnfiltered ? `لا يوجد زبائن بعد.${allowNew ? ' اكتب اسمًا لتضيفه.' : ''}` : undefined}
      >
        {(customer) => (
          <CustomerRow customer={customer} owed={debts.get(customer.id) ?? 0} onPick={pick} {...currency} />
        )}
      </SearchResults>
      {isAdding && (
        <AddCustomer
          phone={phone}
          onSaved={(id) => {
            // The form reports just an id, so the record is read back from the store. If it is not
            // there, nothing is picked.
            const customer = storedRow('customers', id)
            if (customer) pick({ name: customer.name, customer })
          }}
          onClose={() => setAdding(false)}
        />
      )}
    </SearchSheet>
  )
}

type CustomerRowProps = Currency &
  Pick<CustomerPickerProps, 'onPick'> & { customer: CustomerRecord; owed: MoneyAmount }

/**
 * Gets the decimals and the symbol as separate plain values. The currency object is built anew on
 * each render of the sheet and would defeat memo if it were passed whole.
 */
const CustomerRow = memo(({ customer, owed, decimals, symbol, onPick }: CustomerRowProps) => {
  const { c } = useTheme()
  const { name, phone } = customer
  const details = partyLine(customer)
  // False when nothing is owed, and then dropped from the spoken label together with an empty
  // phone or details.
  const debt = owed > 0 && `عليه ${formatMoneyWithSymbol(owed, decimals, symbol)}`
  return (
    <ResultRow
      label={[name, details, phone, debt].filter(Boolean).join('، ')}
      onPress={() => onPick({ name, customer })}
    >
      <RecordThumb imageId={customer.imageId} size={36} round />
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {name}
        </Text>
        {details ? (
          <Muted size={12} numberOfLines={1}>
            {details}
          </Muted>
        ) : null}
        {phone ? (
          <Num size={12} tone={c.inkSoft}>
            {phone}
          </Num>
        ) : null}
      </View>
      {owed > 0 && <Money value={owed} decimals={decimals} symbol={symbol} tone={c.debt} />}
    </ResultRow>
  )
})

const styles = StyleSheet.create({
  words: { flex: 1 },
})

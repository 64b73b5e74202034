/** Everybody the business sells to, and what each owes. */
import { useState } from 'react'

import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useCustomerActions } from '@/features/parties/useCustomerActions'
import { useCurrentDay } from '@/store/views/currentDay'
import { useWords } from '@/store/views/settings'
import { EmptyState } from '@/ui/page/EmptyState'
import { FadeTop } from '@/ui/page/FadeTop'
import { Screen } from '@/ui/page/Screen'
import { PanelList } from '@/ui/panels/PanelList'
import { AddCustomer } from './AddCustomer'
import { CustomerRow } from './CustomerRow'
import { CustomersHead } from './CustomersHead'
import { type CustomerListItem, itemKey } from './customerList'
import { type CustomerListState, useCustomerList } from './useCustomerList'

/**
 * The figure of a row is his debt, or else his credit; it is undefined for one who has neither.
 */
const amountOf = ({ debtor, credit }: CustomerListItem) => debtor?.remaining ?? credit

/**
 * Calls useCustomerList once and hands the same state to the head, the rows and the empty state,
 * so a filter set in the head changes what the other two show.
 */
export function Customers() {
  const list = useCustomerList()
  const { customer, customers } = useWords()
  const today = useCurrentDay()
  const recordOf = useCustomerActions()
  const [isAdding, setAdding] = useState(false)
  // Until listed is there, the tour isn't mounted.
  const { listed, group, isSearching } = list
  return (
    <Screen>
      <FadeTop>
        <PanelList
          rows={listed}
          keyOf={itemKey}
          question={`${group} ${list.text}`}
          amountOf={amountOf}
          aboveTabs
          tourId="customers.list"
          headTourId="customers.new"
          head={<CustomersHead list={list} />}
          panel={{
            title: isSearching ? 'نتائج البحث' : `كل ${customers}`,
            icon: 'users-group-rounded',
            action: {
              label: customer,
              kind: 'add',
              accessibilityLabel: `إضافة ${customer}`,
              // The sheet is mounted only while isAdding is true, so its component state starts
              // anew each time it is opened.
              onPress: () => setAdding(true),
            },
          }}
          empty={<Nobody list={list} />}
        >
          {(item) => <CustomerRow item={item} record={recordOf(item)} today={today} />}
        </PanelList>
      </FadeTop>
      {isAdding && <AddCustomer onClose={() => setAdding(false)} />}
      {listed && <ModuleTour id="customers" />}
    </Screen>
  )
}

/**
 * Tells an empty result from an empty business: with a search or a group set, it suggests changing
 * them, and only otherwise invites adding the first customer.
 */
function Nobody({ list: { isSearching, group } }: { list: CustomerListState }) {
  // The noun comes as a tuple of its counted forms; the third and fourth fit these two sentences.
  const [, , several, many] = useWords().customerNoun
  if (isSearching || group)
    return <EmptyState icon="boy" title="لا توجد نتائج" body="جرّب اسمًا آخر أو غيّر التصفية." />
  return <EmptyState icon="boy" title={`لا يوجد ${several} بعد`} body={`أضف ${many} لتتابع حسابه.`} />
}

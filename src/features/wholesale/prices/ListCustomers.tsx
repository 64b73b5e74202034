/*
 * Shows who buys by a price list and changes who does. The names are worked out from the store's
 * customers at each drawing, and the component's own state only says whether the list is unfolded
 * and the picker open. A customer is on a list through the name of his group and not through a
 * list id, so putting him on and taking him off are the same write with a different group.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { setCustomerPriceGroup } from '@/books/wholesale/prices'
import { customersOnList, type PriceList } from '@/core/catalogue/priceLists'
import type { CustomerRecord } from '@/core/parties/parties'
import type { RecordId } from '@/core/records/record'
import { KnownCustomerPicker } from '@/features/sales/editor/KnownCustomerPicker'
import { showAlert } from '@/platform/device/alerts'
import { useCustomers } from '@/store/views/lists'
import { alertRefusal } from '@/ui/notices/refusals'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'

/** So many stand open. More would push the prices out of sight. */
const MOST_AT_ONCE = 5

/** The customers of a list's group, of whom one can be taken off or put on it. */
export function ListCustomers({ list }: { list: PriceList }) {
  const customers = customersOnList(list, useCustomers())
  const [isUnfolded, setUnfolded] = useState(false)
  const [isPicking, setPicking] = useState(false)
  const folds = customers.length > MOST_AT_ONCE
  // With 5 customers all are shown and there is no folding row. With 6 the first 5 are shown, and
  // a further row gives the full count of 6 and unfolds the rest.
  const shown = folds && !isUnfolded ? customers.slice(0, MOST_AT_ONCE) : customers
  return (
    <>
      <Section>الزبائن على هذه القائمة</Section>
      <Group>
        {shown.map((customer, place) => (
          <Row
            key={customer.id}
            divided={place > 0}
            label={customer.name}
            onPress={() => askAbout(customer)}
          />
        ))}
        {folds && (
          <Row
            divided
            expanded={isUnfolded}
            label="كل الزبائن"
            value={String(customers.length)}
            onPress={() => setUnfolded(!isUnfolded)}
          />
        )}
        <Row
          divided={customers.length > 0}
          icon="user-rounded"
          label="أضف زبونًا"
          onPress={() => setPicking(true)}
        />
      </Group>
      {isPicking && (
        <KnownCustomerPicker
          onPick={({ id }) => void moveTo(list.name, id)}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  )
}

/**
 * Pressing a name changes nothing by itself. The account opens or the customer leaves the list
 * only from the buttons of this alert.
 */
function askAbout({ id, name }: CustomerRecord): void {
  showAlert({
    title: name,
    buttons: [
      {
        text: 'فتح الحساب',
        onPress: () => router.push({ pathname: '/customer/[id]', params: { id } }),
      },
      { text: 'أزله من القائمة', style: 'destructive', onPress: () => void moveTo(undefined, id) },
      { text: 'إلغاء', style: 'cancel' },
    ],
  })
}

/**
 * An undefined group takes the customer off his list. A refusal is turned into an alert here,
 * which is why the callers can drop the promise with `void`.
 */
function moveTo(group: string | undefined, customerId: RecordId): Promise<void> {
  return setCustomerPriceGroup(customerId, group).catch((error) => alertRefusal(error))
}

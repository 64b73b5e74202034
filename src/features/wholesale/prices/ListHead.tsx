/** What stands over the products of a price list: its terms, and its customers. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { deletePriceList, savePriceList } from '@/books/wholesale/prices'
import { PRICE_LIST_NAME_MAX, type PriceList, priceListTitle } from '@/core/catalogue/priceLists'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { NameSheet } from '@/features/wholesale/NameSheet'
import { showAlert } from '@/platform/device/alerts'
import { useCustomers } from '@/store/views/lists'
import { alertRefusal } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { ListCustomers } from './ListCustomers'
import { RuleSheet } from './RuleSheet'

/**
 * The kind of the list decides what is drawn: a group shows its name, its percentage and its
 * customers, while a special list shows only the customer who owns it. The heading for the prices
 * comes last because the product rows follow below.
 */
export function ListHead({ list }: { list: PriceList }) {
  return (
    <View style={styles.head}>
      <Section>القائمة</Section>
      <Group>
        {list.kind === 'group' ? <GroupTerms list={list} /> : <Owner customerId={list.customerId} />}
        {list.id !== '' && <DeleteRow list={list} />}
      </Group>
      {list.kind === 'group' && <ListCustomers list={list} />}
      <Section>الأسعار</Section>
    </View>
  )
}

function GroupTerms({ list }: { list: PriceList }) {
  // A rename sends the id and the current percentage along with the typed name, so the save is
  // told the whole of the terms and not the name alone.
  const { id, name, pctOff } = list
  // One state for both sheets, so they can never be open together; undefined means that neither
  // is.
  const [sheet, setSheet] = useState<'name' | 'rule'>()
  const close = () => setSheet(undefined)
  return (
    <>
      <Row
        label="الاسم"
        value={name}
        hint="اسم فئة الزبائن الذين يشترون بأسعارها"
        onPress={() => setSheet('name')}
      />
      <Row
        divided
        label="أقل من سعر البيع بـ %"
        value={pctOff ? `${pctOff}%` : 'لا توجد'}
        hint="للأصناف التي لا تكتب لها سعرًا هنا"
        onPress={() => setSheet('rule')}
      />
      <NameSheet
        visible={sheet === 'name'}
        title="اسم القائمة"
        description="تغيير الاسم ينقل زبائن القائمة معها."
        name={name}
        maxLength={PRICE_LIST_NAME_MAX}
        onSave={(typed) => savePriceList({ id, name: typed, kind: 'group', pctOff })}
        onClose={close}
      />
      <RuleSheet visible={sheet === 'rule'} list={list} onClose={close} />
    </>
  )
}

/**
 * Without a customer id the row cannot be pressed. With an id that is not found among the
 * customers the name stays blank, but the row still opens the account, since that takes only the
 * id.
 */
function Owner({ customerId = '' }: { customerId: RecordId | undefined }) {
  const customer = byId(useCustomers()).get(customerId)
  const open = () => router.push({ pathname: '/customer/[id]', params: { id: customerId } })
  return (
    <Row
      label="الزبون"
      value={customer?.name ?? ''}
      hint="أسعاره الخاصة تسبق قائمته"
      onPress={customerId ? open : undefined}
    />
  )
}

function DeleteRow({ list }: { list: PriceList }) {
  const customers = useCustomers()
  // The page is left only once the delete has succeeded, because the list it shows is then gone.
  // The error handler is the second argument of `then` and so answers for the delete alone: a
  // failure in goBack would not be announced as a failed delete.
  const remove = () =>
    deletePriceList(list.id).then(
      () => goBack('/price-lists'),
      (error) => alertRefusal(error, 'تعذّر الحذف'),
    )
  // Nothing is deleted before the second button is pressed. The message depends on the kind, since
  // the two leave their buyers differently: members of a group stay in it and pay the sale price,
  // while a single customer falls back to the prices of his group.
  const ask = () =>
    showAlert({
      title: `حذف «${priceListTitle(list, customers)}»؟`,
      message:
        list.kind === 'group'
          ? 'يبقى الزبائن في فئتهم، ويشترون بسعر البيع حتى تنشئ قائمة بالاسم نفسه.'
          : 'يعود الزبون إلى أسعار فئته، أو إلى سعر البيع.',
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'احذف', style: 'destructive', onPress: () => void remove() },
      ],
    })
  return <Row divided tone="danger" icon="trash-bin-trash" label="احذف القائمة" onPress={ask} />
}

const styles = StyleSheet.create({ head: { paddingHorizontal: 16 } })

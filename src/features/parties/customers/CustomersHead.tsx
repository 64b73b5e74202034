/*
 * Shows the page title, the total owed, the search field and the group picker above the customer
 * list. It keeps no state: text and group are read from the list state it is given and changed
 * through that state's setters, so the rows below follow. The links beside the title depend on
 * what the user may do.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { useCapabilities } from '@/store/team/capabilities'
import { useWords } from '@/store/views/settings'
import { HeaderPill } from '@/ui/controls/HeaderPill'
import { SearchField } from '@/ui/forms/SearchField'
import { PageHeader } from '@/ui/page/PageHeader'
import { TourAnchor } from '@/ui/page/tourSlots'
import { SummaryCard } from '@/ui/panels/SummaryCard'
import { Picker } from '@/ui/pickers/Picker'
import type { CustomerListState } from './useCustomerList'

/** All that stands above the first customer, and scrolls away with the list. */
export function CustomersHead({ list }: { list: CustomerListState }) {
  const { customers } = useWords()
  return (
    <>
      <PageHeader title={customers} action={<NeighbourPages />} />
      <View style={styles.blocks}>
        <TourAnchor id="customers.tiles">
          <SummaryCard caption={`مجموع ما لك على ${customers}`} amount={list.owed} />
        </TourAnchor>
        <TourAnchor id="customers.search" style={styles.search}>
          <SearchField placeholder="ابحث بالاسم أو الرقم" value={list.text} onChangeText={list.setText} />
          {list.groupOptions && (
            <Picker
              title="الفئة"
              flow={false}
              value={list.group}
              options={list.groupOptions}
              onChange={list.setGroup}
            />
          )}
        </TourAnchor>
      </View>
    </>
  )
}

/**
 * Each link has a capability of its own, so there may be both, one or none. The import link opens
 * with customers already chosen as the kind.
 */
function NeighbourPages() {
  const { manageSettings, manageExpenses } = useCapabilities()
  const { customers } = useWords()
  return (
    <>
      {manageSettings && (
        <HeaderPill
          label="استيراد"
          accessibilityLabel={`استيراد ${customers}`}
          icon="import"
          onPress={() => router.push('/settings/import?kind=customers')}
        />
      )}
      {manageExpenses && (
        <HeaderPill label="الموردون" icon="delivery" onPress={() => router.push('/suppliers')} />
      )}
    </>
  )
}

/**
 * The search anchor is a single child of blocks, so the gap there can't part the field from the
 * picker; search needs its own.
 */
const styles = StyleSheet.create({
  blocks: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  search: { gap: 12 },
})

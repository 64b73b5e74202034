/** Everybody the business buys from, and what each is owed. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { NOUNS } from '@/core/values/counted'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useSupplierActions } from '@/features/parties/useSupplierActions'
import { useCapabilities } from '@/store/team/capabilities'
import { IconButton } from '@/ui/controls/IconButton'
import { SearchField } from '@/ui/forms/SearchField'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PanelList } from '@/ui/panels/PanelList'
import { SummaryCard } from '@/ui/panels/SummaryCard'
import { Count } from '@/ui/text/Count'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AddSupplier } from './AddSupplier'
import { SupplierRow } from './SupplierRow'
import type { SupplierListItem } from './supplierList'
import { useSupplierList } from './useSupplierList'

const keyOf = ({ supplier }: SupplierListItem) => supplier.id

/**
 * The size of a balance without its direction: -30,000 and 30,000 both give 30,000. A settled
 * account gives undefined, not 0.
 */
const amountOf = ({ balance }: SupplierListItem) => (balance === 0 ? undefined : Math.abs(balance))

const LOCKED = {
  icon: 'lock',
  title: 'المورّدون لصاحب النشاط',
  body: 'حسابك يسجّل البيع، ولا يرى المشتريات ولا الديون للمورّدين.',
} as const

/**
 * The right is checked here, outside SupplierList, so that the hooks reading suppliers and
 * balances do not run at all for a member without it.
 */
export function Suppliers() {
  const { manageExpenses } = useCapabilities()
  return manageExpenses ? <SupplierList /> : <StatePage title="المورّدون" empty={LOCKED} />
}

/**
 * The page for those who hold the right. While useSupplierList has no data yet, count is undefined
 * and the header shows '…' in place of a number. Each row gets its record from useSupplierActions
 * by supplier and signed balance.
 */
function SupplierList() {
  const { c } = useTheme()
  // Here count is taken before the search, while listed and owed come after it: with a text typed,
  // the card sums only the suppliers that were found.
  const { count, listed, owed, text, setText } = useSupplierList()
  const recordOf = useSupplierActions()
  // The sheet is mounted only while this is true, so closing it unmounts its form.
  const [isAdding, setAdding] = useState(false)
  const add = () => setAdding(true)

  const addButton = (
    <TourAnchor id="suppliers.new">
      <IconButton label="إضافة مورّد" onPress={add}>
        <FlatIcon name="user-plus-rounded" size={20} color={c.inkSoft} />
      </IconButton>
    </TourAnchor>
  )
  const head = (
    <View style={styles.head}>
      <SummaryCard caption="مجموع ما عليك للمورّدين" amount={owed} />
      <SearchField placeholder="ابحث بالاسم أو الرقم" value={text} onChangeText={setText} />
    </View>
  )
  // Tells an empty business from an empty search by the count before the search. With 0 suppliers
  // it offers to add the first; with 4 suppliers and no match it suggests another name or number.
  const nobody =
    count === 0 ? (
      <EmptyState
        icon="bag"
        title="لا يوجد مورّدون بعد"
        body="أضف مورّدًا لتتبّع ما لك وما عليك معه."
        action="إضافة مورّد"
        onAction={add}
      />
    ) : (
      <EmptyState icon="zoom" title="لا توجد نتائج" body="جرّب اسمًا آخر أو رقم الهاتف." />
    )

  // The tour waits for listed to exist, not for it to have rows: an empty array is enough to mount
  // it.
  return (
    <Screen>
      <PageHeader
        title="المورّدون"
        subtitle={count === undefined ? '…' : <Count n={count} of={NOUNS.supplier} size={14} />}
        back
        action={addButton}
      />
      <PanelList
        rows={listed}
        keyOf={keyOf}
        question={text}
        amountOf={amountOf}
        tourId="suppliers.list"
        head={head}
        empty={nobody}
      >
        {(item) => <SupplierRow item={item} record={recordOf(item.supplier, item.balance)} />}
      </PanelList>
      {isAdding && <AddSupplier onClose={() => setAdding(false)} />}
      {listed && <ModuleTour id="suppliers" />}
    </Screen>
  )
}

const styles = StyleSheet.create({ head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 } })

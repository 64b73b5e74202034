/** All members of the club with the term that stands for each, and what the month has brought. */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import {
  filterRows,
  MEMBER_FILTERS,
  type MemberFilter,
  type MemberSubRow,
} from '@/core/memberships/memberList'
import { arabicIncludes } from '@/core/values/arabicText'
import { MembershipsGate } from '@/features/memberships/MembershipsGate'
import { openNewSubscription, openPlans } from '@/features/memberships/memberPages'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useCustomerRecordById } from '@/features/parties/useCustomerRecordById'
import { useCapabilities } from '@/store/team/capabilities'
import { useMemberFigures, useMemberRows } from '@/store/views/memberships'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { SearchField } from '@/ui/forms/SearchField'
import { LineIcon } from '@/ui/icons/LineIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PanelList } from '@/ui/panels/PanelList'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ClubHead } from './ClubHead'
import { MemberRow } from './MemberRow'
import { PlanRevenue } from './PlanRevenue'

/**
 * Shared by the gate, the waiting page and the header, so the title stays the same as one gives
 * way to the next.
 */
const TITLE = 'الاشتراكات'

/**
 * The store hooks sit in Club, below the gate, so they run only once the gate renders its
 * children.
 */
export function Subscriptions() {
  return (
    <MembershipsGate title={TITLE} way="فعّل «الاشتراكات» من «نوع النشاط» في الإعدادات.">
      <Club />
    </MembershipsGate>
  )
}

function Club() {
  const { sell } = useCapabilities()
  const rows = useMemberRows()
  const figures = useMemberFigures()
  // An empty list passes this check and leads to NoMembers; only a view that is still undefined
  // waits. The figures are not used here: waiting for them keeps ClubHead, which reads them again,
  // from showing its fallback zeros as if they were counts.
  if (!rows || !figures) return <StatePage title={TITLE} />
  return (
    <Screen>
      <PageHeader title={TITLE} back action={sell && <NewButton />} />
      {rows.length === 0 ? <NoMembers /> : <Members rows={rows} />}
      <ModuleTour id="subscriptions" />
    </Screen>
  )
}

/**
 * The press handler is wrapped so that an argument from the button cannot land in the optional
 * customer parameter of openNewSubscription, where it would be taken for a member's id.
 */
function NewButton() {
  const { c } = useTheme()
  return (
    <TourAnchor id="subs.new">
      <IconButton label="اشتراك جديد" onPress={() => openNewSubscription()}>
        <LineIcon name="plus" stroke={2.6} color={c.accentFg} />
      </IconButton>
    </TourAnchor>
  )
}

function NoMembers() {
  const { manageCatalogue, sell } = useCapabilities()
  // The empty page has one action. Plans come first for whoever manages the catalogue, then a sale
  // for whoever may sell; with neither right, spreading undefined adds no action at all.
  const sale = sell ? { action: 'اشتراك جديد', onAction: () => openNewSubscription() } : undefined
  return (
    <EmptyState
      icon="calendar"
      title="لا توجد اشتراكات بعد"
      body="ابدأ بخطط الاشتراك (شهري، 3 أشهر، أو عدد زيارات)، ثم سجّل أول مشترك."
      {...(manageCatalogue ? { action: 'خطط الاشتراك', onAction: openPlans } : sale)}
    />
  )
}

/**
 * Matches the name or the card code of the term that stands for the member. A term without a code
 * is compared as empty text, since the field may be absent.
 */
function isFound({ name, view }: MemberSubRow, text: string): boolean {
  return arabicIncludes(name, text) || arabicIncludes(view.sub.cardCode ?? '', text)
}

/**
 * Holds the filter and the search text, so both start afresh when the page is mounted again. The
 * head, the empty line and the revenue panel are passed into the list as its parts, and the
 * revenue is mounted only for those who may see reports.
 */
function Members({ rows }: { rows: readonly MemberSubRow[] }) {
  const { seeReports } = useCapabilities()
  const [filter, setFilter] = useState<MemberFilter>('all')
  const [text, setText] = useState('')
  const recordOf = useCustomerRecordById()
  // The filter runs first and the search narrows what it left. A search of nothing but spaces
  // counts as no search, so the filtered rows stay as they are.
  const listed = useMemo(
    () => filterRows(rows, filter).filter((row) => !text.trim() || isFound(row, text)),
    [rows, filter, text],
  )
  // The question joins filter and text, so it changes whenever either does. Rows are keyed by
  // customer, which requires that each member appears once. The empty line here speaks of a filter
  // or search without matches, as a club with no members never gets this far.
  return (
    <PanelList
      rows={listed}
      keyOf={({ customerId }) => customerId}
      question={`${filter} ${text}`}
      tourId="subs.list"
      head={
        <View style={styles.head}>
          <ClubHead />
          <View style={styles.filters}>
            <Segmented options={MEMBER_FILTERS} value={filter} onChange={setFilter} />
          </View>
          <SearchField
            placeholder="ابحث بالاسم أو رقم البطاقة"
            aria-label="بحث"
            value={text}
            onChangeText={setText}
          />
        </View>
      }
      empty={
        <Muted align="center" style={styles.nobody}>
          لا توجد اشتراكات هنا.
        </Muted>
      }
      foot={
        seeReports ? (
          <View style={styles.foot}>
            <PlanRevenue />
          </View>
        ) : null
      }
    >
      {(row) => <MemberRow row={row} record={recordOf(row.customerId, row.name)} />}
    </PanelList>
  )
}

/**
 * The -16 of the filters cancels the 16 of horizontal padding in the head, so the two have to
 * change together.
 */
const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  // More filters than fit a line scroll from edge to edge.
  filters: { marginHorizontal: -16, marginVertical: -10 },
  nobody: { padding: 20 },
  foot: { paddingHorizontal: 16, paddingTop: 14 },
})

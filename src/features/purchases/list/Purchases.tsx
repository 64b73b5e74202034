/** Every bill for goods that the business bought, the latest first. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import type { Purchase } from '@/core/purchases/purchase'
import { NOUNS } from '@/core/values/counted'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useSeesReturns } from '@/features/purchases/returns/sendBack'
import { usePurchaseActions } from '@/features/purchases/usePurchaseActions'
import { useCapabilities } from '@/store/team/capabilities'
import { IconButton } from '@/ui/controls/IconButton'
import { SearchField } from '@/ui/forms/SearchField'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Labelled } from '@/ui/panels/figures'
import { RecordList } from '@/ui/rows/RecordList'
import { Count } from '@/ui/text/Count'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { PurchaseCard } from './PurchaseCard'
import { type PurchaseFigures, usePurchaseList } from './usePurchaseList'

const TITLE = 'فواتير الشراء'

/**
 * The comparison is strict: eight bills show no search field, nine do. A typed text keeps the
 * field at any number, so a search can still be cleared after bills were deleted.
 */
const MOST_WITHOUT_SEARCH = 8

/**
 * Kept outside the component, so the list is given the same function in every render.
 */
const keyOf = ({ id }: Purchase) => id

const writeNew = () => router.push('/purchase')

/**
 * The count is of all purchases, not of those found. A search without a hit therefore stays on
 * this page and shows the list's own empty text, while the page for a business without bills comes
 * only at a count of 0. Before the purchases are loaded the subtitle is an ellipsis, and the head
 * and the tour are left out because figures is undefined.
 */
export function Purchases() {
  // prepareSearch is handed to the field's onFocus, so the search keys of the bills begin to be
  // prepared when the field is entered, before the first letter.
  const { count, listed, figures, text, setText, prepareSearch } = usePurchaseList()
  const recordOf = usePurchaseActions()
  // Compared with 0 and not merely tested for truth: an undefined count means loading, and must
  // not be announced as having no bills. The return stands after the hooks, which have to run in
  // every render.
  if (count === 0) return <NoPurchases />
  return (
    <Screen>
      <PageHeader
        back
        title={TITLE}
        subtitle={count === undefined ? '…' : <Count n={count} of={NOUNS.invoice} size={14} />}
        action={<HeaderButtons />}
      />
      <RecordList
        rows={listed}
        keyOf={keyOf}
        question={text}
        tourId="purchases.list"
        head={
          figures && (
            <View style={styles.head}>
              <Figures {...figures} />
              {((count ?? 0) > MOST_WITHOUT_SEARCH || text !== '') && (
                <SearchField
                  placeholder="ابحث بالمورّد أو الصنف"
                  value={text}
                  onChangeText={setText}
                  onFocus={prepareSearch}
                />
              )}
            </View>
          )
        }
        empty={<Muted align="center">لا فاتورة بهذا الاسم.</Muted>}
      >
        {(purchase) => <PurchaseCard purchase={purchase} record={recordOf(purchase)} />}
      </RecordList>
      {figures && <ModuleTour id="purchases" />}
    </Screen>
  )
}

/**
 * The spread gives the page an action only with manageCatalogue. Others get a body that says who
 * writes the bills, and no button that would lead to the editor.
 */
function NoPurchases() {
  const { manageCatalogue } = useCapabilities()
  return (
    <StatePage
      title={TITLE}
      empty={{
        icon: 'bag',
        title: 'لا توجد فواتير شراء بعد',
        ...(manageCatalogue
          ? { body: 'سجّل ما يصل من الموردين.', action: 'فاتورة شراء جديدة', onAction: writeNew }
          : { body: 'يسجّلها من يملك صلاحية الشراء، عند وصول البضاعة.' }),
      }}
    />
  )
}

/**
 * Each button has its own condition: sending goods back asks useSeesReturns, writing a bill asks
 * manageCatalogue. The tour anchor sits inside the condition, so no anchor is left around a
 * missing button.
 */
function HeaderButtons() {
  const { c } = useTheme()
  const { manageCatalogue } = useCapabilities()
  const sendsBack = useSeesReturns()
  return (
    <View style={styles.buttons}>
      {sendsBack && (
        <TourAnchor id="purchases.return">
          <IconButton label="إرجاع للمورّد" onPress={() => router.push('/purchase-return')}>
            <FlatIcon name="undo-left-round" size={20} color={c.inkSoft} />
          </IconButton>
        </TourAnchor>
      )}
      {manageCatalogue && (
        <TourAnchor id="purchases.new">
          <IconButton label="فاتورة شراء جديدة" onPress={writeNew}>
            <LineIcon name="plus" size={20} color={c.inkSoft} />
          </IconButton>
        </TourAnchor>
      )}
    </View>
  )
}

/**
 * Both figures are of the whole business and stay as they are while a search narrows the list
 * below. An owed of 0 and one that is still undefined both take the plain ink; the debt colour
 * needs an amount.
 */
function Figures({ owed, spent }: PurchaseFigures) {
  const { c } = useTheme()
  return (
    <TourAnchor id="purchases.stats">
      <Card style={styles.figures}>
        <Labelled label="على الحساب للمورّدين">
          <FittedMoney value={owed} size={18} align="center" tone={owed ? c.debt : c.ink} />
        </Labelled>
        <Labelled label="إجمالي المشتريات">
          <FittedMoney value={spent} size={18} align="center" />
        </Labelled>
      </Card>
    </TourAnchor>
  )
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  buttons: { flexDirection: 'row', gap: 8 },
  figures: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
})

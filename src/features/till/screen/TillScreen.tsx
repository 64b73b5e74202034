/** Where a cashier with a queue in front of him sells: the products, the bill, and the way to the payment. */
import { useEffect, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useApproval } from '@/features/till/approval/useApproval'
import { watchForeground } from '@/platform/device/foreground'
import { storedRow, useData } from '@/store/state/snapshot'
import { dropSoldCarts } from '@/store/till/carts'
import { UndoBar } from '@/ui/notices/UndoBar'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { usePageWidth, useWidePage } from '@/ui/page/usePageWidth'
import { prepareScanSound, releaseScanSound } from '@/ui/scanner/scanFeedback'
import { PageSheet } from '@/ui/sheets/PageSheet'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { meetLeftBill } from './actions'
import { dropPlacedDeliveries } from './orders'
import { TillBar } from './TillBar'
import { TillBill } from './TillBill'
import { TillGrid } from './TillGrid'
import { TillMenu } from './TillMenu'
import { TillSheets } from './TillSheets'
import { change, leaveLine, openTill, TillContext, useTill, useTillState } from './till'

/** From here on the bill stands beside the products. */
const ROOM_FOR_BOTH = 720
/**
 * Used both for the bill's column and for what the grid has left: a page of 720 gives the grid
 * 340, one of 1024 gives it 644.
 */
const BILL_WIDTH = 380

export function TillScreen() {
  // openTill is passed, not called, so React runs it once and the till lives as long as this
  // screen.
  const [till] = useState(openTill)
  const approvals = useApproval()
  // The context value keeps its identity while both parts do, which spares the components that
  // read it needless drawings.
  const content = useMemo(() => ({ till, approvals }), [till, approvals])
  useWidePage()
  const width = usePageWidth()
  // At 719 the bar stands under the products; at 720 the bill stands beside them.
  const isWide = width >= ROOM_FOR_BOTH

  useEffect(() => {
    prepareScanSound()
    return releaseScanSound
  }, [])
  // Effects run in the order they are declared. When the invoices are already loaded at opening,
  // sold carts are therefore dropped before meetLeftBill runs.
  useSoldCartsGo()
  useEffect(() => {
    // The flag tells the opening of the screen, true, from a later return to the foreground,
    // false. What watchForeground returns is handed to React as the cleanup.
    meetLeftBill(till, true)
    return watchForeground((isInFront) => isInFront && meetLeftBill(till, false))
  }, [till])

  return (
    <TillContext value={content}>
      <Screen>
        <PageHeader back title="نقطة البيع" action={<TillMenu />} />
        {isWide ? (
          <View style={styles.both}>
            <TillGrid width={width - BILL_WIDTH} />
            <BillBeside />
          </View>
        ) : (
          <>
            <TillGrid width={width} />
            <TillBar />
          </>
        )}
        <BillAbove isWide={isWide} />
        <TillNotice />
        <ModuleTour id="pos" />
      </Screen>
    </TillContext>
  )
}

/** The app may have ended after a sale was stored and before its cart was emptied. */
function useSoldCartsGo(): void {
  // A boolean instead of the invoices themselves, so the effect runs when they arrive and not
  // again with each new sale.
  const hasSales = useData(({ invoices }) => invoices !== undefined)
  useEffect(() => {
    // Before the invoices are loaded no sale would be found, and a cart that was sold would look
    // unsold.
    if (!hasSales) return
    dropSoldCarts((saleId) => storedRow('invoices', saleId) !== undefined)
    void dropPlacedDeliveries()
  }, [hasSales])
}

/**
 * Holds no sheets of its own. On a wide page too they come from BillAbove, which stands beside
 * this in the screen.
 */
function BillBeside() {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  return (
    <View style={[styles.bill, { borderColor: c.rule }]}>
      <TillBill bottomInset={bottom} />
    </View>
  )
}

/** On a phone the bill opens over the products, and the sheets that are called from it open over the bill. */
function BillAbove({ isWide }: { isWide: boolean }) {
  const { till } = useTill()
  const { bottom } = useSafeAreaInsets()
  // The hook comes before the check of the width, so it is called on each drawing. showsBill is
  // left as it is on a wide page, so a bill that was open comes back when the page narrows.
  const isOpen = useTillState(({ showsBill }) => showsBill) && !isWide
  // TillSheets is drawn in exactly one of two places: here, or inside the bill's sheet when that
  // is open.
  if (!isOpen) return <TillSheets />
  const close = () => {
    // The line is left before the bill disappears, in the same order as when another line is
    // selected.
    leaveLine(till)
    change(till, { showsBill: false })
  }
  return (
    <PageSheet reachesEdge title="الفاتورة" isTyped={false} onClose={close}>
      <TillBill bottomInset={bottom} />
      <TillSheets />
    </PageSheet>
  )
}

function TillNotice() {
  const { till } = useTill()
  const notice = useTillState((state) => state.notice)
  const hasSheet = useTillState(({ sheet }) => sheet !== undefined)
  // A notice that stays gives way to an open sheet and returns after it; a passing one is shown
  // even then.
  if (!notice || (notice.stays && hasSheet)) return null
  // Notices form a chain. If B came with A as its earlier one, dismissing B brings A back, and
  // dismissing A, with nothing earlier, clears the bar.
  const { message, action, stays, earlier } = notice
  return (
    <UndoBar
      message={message}
      action={action}
      seconds={stays ? Infinity : 6}
      onDismiss={() => change(till, { notice: earlier })}
    />
  )
}

const styles = StyleSheet.create({
  both: { flex: 1, flexDirection: 'row' },
  bill: { width: BILL_WIDTH, borderStartWidth: StyleSheet.hairlineWidth },
})

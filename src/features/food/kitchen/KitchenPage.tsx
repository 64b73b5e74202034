/** The kitchen's screen: every open order with what is to be made for it, for a cook whose hands are full. */
import { router } from 'expo-router'
import { useEffect, useMemo, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { type KitchenCard, kitchenCards } from '@/core/food/kitchenCards'
import { NOUNS } from '@/core/values/counted'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { keepAwake } from '@/platform/device/awake'
import { ordersFromCache, useOrders } from '@/store/live/ordersWindow'
import { useNow } from '@/store/views/currentTime'
import { useSetting, useStations, useWords } from '@/store/views/settings'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { PageHeader } from '@/ui/page/PageHeader'
import { usePageFocus } from '@/ui/page/pageNavigation'
import { Screen } from '@/ui/page/Screen'
import { usePageWidth, useWidePage } from '@/ui/page/usePageWidth'
import { useRowsInReach } from '@/ui/pickers/useRowsInReach'
import { Count } from '@/ui/text/Count'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { columnCount, inColumns, inTheirPlaces } from './cardPlaces'
import { OrderCard } from './OrderCard'
import { StationChoice } from './StationChoice'
import { stationFilter, useStationChoice } from './stations'
import { useReadyMarks } from './useReadyMarks'
import { useSeenMarks } from './useSeenMarks'

const TITLE = 'المطبخ'

const SWITCHED_OFF = {
  icon: 'clock',
  title: 'المطبخ غير مفعّل',
  body: 'فعّله من «نوع النشاط» في الإعدادات، فتظهر هنا طلبات نقطة البيع.',
} as const

/**
 * Kitchen is a component of its own, so its hooks, the orders window among them, run only if the
 * gate renders it.
 */
export function KitchenPage() {
  return (
    <ModuleGate module="kitchen" title={TITLE} off={SWITCHED_OFF}>
      <Kitchen />
    </ModuleGate>
  )
}

function Kitchen() {
  // Called for its effect alone; the number of columns is worked out further down from the page's
  // width.
  useWidePage()
  useAwakeInFront()
  const orders = useOrders()
  const stations = useStations()
  const [chosen] = useStationChoice()
  // Undefined means that no station is filtered out. With stations a and b both on the screens and
  // none chosen it is undefined; with b left off it is ['a']. The memo also keeps the array the
  // same between renders, since it is a dependency of the cards below and a prop of each memoised
  // card.
  const stationIds = useMemo(() => stationFilter(stations, chosen), [stations, chosen])
  const words = useWords()
  const methods = useSetting('paymentMethods')
  const now = useNow()
  // The time is a dependency because the order of the cards changes without any new order: a card
  // marked ready keeps its place until UNDO_MS has passed, and then drops to the end.
  const cards = useMemo(
    () => inTheirPlaces(kitchenCards(orders, stationIds, now, words, methods), now),
    [orders, stationIds, now, words, methods],
  )
  useSeenMarks(cards, orders)

  // A card that has just been marked ready still stands among the waiting ones but is not counted:
  // of three cards with one just marked, the header says two.
  const waiting = cards.filter(({ ready }) => !ready).length
  // On a tablet on its side every line counts.
  const isWide = columnCount(usePageWidth()) > 1
  // Until the orders arrive they are undefined, which is not the same as none. The subtitle then
  // says that they are loading, the band stays away, and an empty list is drawn rather than the
  // "no orders" page.
  return (
    <Screen>
      <PageHeader
        back
        title={TITLE}
        subtitle={orders ? <Waiting n={waiting} /> : 'جارٍ التحميل…'}
        action={isWide && <StationChoice style={styles.stationAbove} />}
      />
      <OfflineBand isCached={orders !== undefined && ordersFromCache()} />
      {!isWide && <StationChoice style={styles.station} />}
      {orders && cards.length === 0 ? (
        <NoOrders />
      ) : (
        <Cards cards={cards} stationIds={stationIds} now={now} />
      )}
      {cards.length > 0 && <ModuleTour id="kitchen" />}
    </Screen>
  )
}

/** Nobody wakes a tablet with his hands in the dough. */
function useAwakeInFront(): void {
  const isInFront = usePageFocus()
  // What keepAwake returns becomes the effect's cleanup, so React runs it when the page loses
  // focus or is unmounted. Behind another page nothing is asked for.
  useEffect(() => (isInFront ? keepAwake() : undefined), [isInFront])
}

function Waiting({ n }: { n: number }) {
  // Zero has its own sentence, so the line never reads as a count of nothing.
  if (n === 0) return <Muted size={14}>لا طلبات في الانتظار</Muted>
  return (
    <Muted size={14}>
      <Count n={n} of={NOUNS.order} size={14} />
      {' في الانتظار'}
    </Muted>
  )
}

/** A short gap in the line is nobody's concern. */
const OFFLINE_AFTER_MS = 4_000

function OfflineBand({ isCached }: { isCached: boolean }) {
  const { c } = useTheme()
  const [isLong, setLong] = useState(false)
  // The timer starts when the orders begin to come from the cache and is dropped when they stop. A
  // gap of three seconds never shows the band; one of ten shows it for the last six.
  useEffect(() => {
    if (!isCached) return
    const timer = setTimeout(() => setLong(true), OFFLINE_AFTER_MS)
    // Hiding the band belongs to the cleanup, so that the next gap starts from hidden and waits
    // its own four seconds again.
    return () => {
      clearTimeout(timer)
      setLong(false)
    }
  }, [isCached])
  if (!isLong) return null
  return (
    <View role="alert" style={[styles.band, { backgroundColor: c.warnSoft }]}>
      <FlatIcon name="cloud-cross" size={26} color={c.warn} />
      <Text bold size={17} tone={c.warn} grow>
        المطبخ بلا إنترنت: الطلبات الجديدة لن تظهر
      </Text>
    </View>
  )
}

function NoOrders() {
  return (
    <EmptyState
      icon="clock"
      title="لا طلبات الآن"
      body="يظهر هنا كل طلب يُرسل من نقطة البيع، الأقدم أولًا."
      action="افتح نقطة البيع"
      onAction={() => router.push('/pos')}
    />
  )
}

/**
 * stationIds is undefined where the dishes of all stations are shown.
 */
type CardsProps = { cards: readonly KitchenCard[]; stationIds: readonly string[] | undefined; now: number }

/** No card is lower. */
const LEAST_HEIGHT = 210

function Cards({ cards, stationIds, now }: CardsProps) {
  const { bottom } = useSafeAreaInsets()
  const columns = columnCount(usePageWidth())
  // Cards stand side by side, so each accounts for only its share of the height: 210 in one
  // column, 105 in two, 70 in three. Without the division the hook would be told that a wide page
  // needs more height for its cards than it does.
  const [inReach, scroll] = useRowsInReach(cards, LEAST_HEIGHT / columns)
  // Called once for all the cards, because they must share one guard against double taps. With a
  // guard for each card, the second tap of a wet thumb could press the foot of the card that has
  // just moved under it.
  const { marks, canTakeBack } = useReadyMarks()
  // The cards are dealt out across the columns, not cut into blocks, so the top line holds the
  // first ones. canTakeBack goes down as a plain boolean, so the passing time alone does not
  // change that prop until the moment to take back is over.
  return (
    <ScrollView {...scroll} contentContainerStyle={[styles.columns, { paddingBottom: bottom + 24 }]}>
      {inColumns(inReach, columns).map((column, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place
        <View key={place} style={styles.column}>
          {column.map((card) => (
            <OrderCard
              key={card.orderId}
              card={card}
              stationIds={stationIds}
              marks={marks}
              canTakeBack={canTakeBack(card.orderId, now)}
              isFirst={card === cards[0]}
            />
          ))}
        </View>
      ))}
    </ScrollView>
  )
}

const GAP = 12

/**
 * inColumns returns as many columns as it is asked for, empty ones too, and each has flex 1. A
 * single card on a page of three columns therefore keeps to a third of the width.
 */
const styles = StyleSheet.create({
  band: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginHorizontal: 16,
    marginBottom: GAP,
    padding: 12,
    borderRadius: 14,
  },
  station: { paddingHorizontal: 16, paddingBottom: GAP },
  stationAbove: { width: 260 },
  columns: { flexDirection: 'row', gap: GAP, paddingHorizontal: 16 },
  column: { flex: 1, gap: GAP },
})

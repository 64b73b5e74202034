/*
 * Draws one order as a card: a head with its number and waiting time, an optional note, a line for
 * each dish, and a foot with the buttons. The state of the order picks the colours and the
 * buttons, while each press goes out through the marks handed down by the page. The card keeps no
 * state of its own, so it changes only when its props, the theme or the clock in its head do.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'

import { elapsed, type KitchenCard } from '@/core/food/kitchenCards'
import { PayButton } from '@/features/till/bill/PayButton'
import { useNow } from '@/store/views/currentTime'
import { Button } from '@/ui/controls/Button'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Palette } from '@/ui/theme/tokens'
import { DishLine } from './DishLine'
import type { ReadyMarks } from './useReadyMarks'

type OrderCardProps = {
  /**
   * Compared by identity in the memo below, as are stationIds and marks, so an equal copy would
   * still draw the card again.
   */
  card: KitchenCard
  stationIds: readonly string[] | undefined
  marks: ReadyMarks
  canTakeBack: boolean
  /** A tour points at the parts of the first card. */
  isFirst: boolean
}

/**
 * Names of palette colours, not the colours themselves; they are looked up in the current theme at
 * each render, so these tables can stand outside the components.
 */
type Look = { readonly border: keyof Palette; readonly ground: keyof Palette; readonly ink: keyof Palette }

const READY: Look = { border: 'paid', ground: 'paidSoft', ink: 'paid' }

/**
 * The check against lateness makes a missing or misspelt case a type error.
 */
const LOOKS = {
  red: { border: 'debt', ground: 'debt', ink: 'debtInk' },
  amber: { border: 'warn', ground: 'warn', ink: 'warnInk' },
  ok: { border: 'ruleSoft', ground: 'paperAlt', ink: 'inkSoft' },
} as const satisfies Record<KitchenCard['lateness'], Look>

export const OrderCard = memo(function OrderCard(props: OrderCardProps) {
  const { card, stationIds, marks, canTakeBack, isFirst } = props
  const { c } = useTheme()
  const { orderId, lines, ready, note, delivery } = card
  // Being ready outweighs being late: a red card that is marked ready turns to the paid colours at
  // once.
  const look = ready ? READY : LOOKS[card.lateness]
  // Anchor ids must differ between cards, and only the first card gets the ones with a fixed name.
  // For an order x the head is "kitchen.card" on the first card and "kitchen x card" on any other;
  // the dishes are "line", "line.1", "line.2" and so on.
  const anchor = (id: string) => (isFirst ? `kitchen.${id}` : `kitchen ${orderId} ${id}`)
  // The foot has one button while the order waits. Once it is ready, collecting is offered only
  // for an order without delivery, and taking back only while canTakeBack holds, so both, one or
  // neither may stand there.
  return (
    <View
      role="group"
      aria-label={`طلب ${card.number}`}
      style={[styles.card, { backgroundColor: c.card, borderColor: c[look.border] }]}
    >
      <TourAnchor id={anchor('card')}>
        <Head card={card} look={look} />
      </TourAnchor>
      {note && (
        <Text bold size={18} tone={c.warn} style={styles.note}>
          {note}
        </Text>
      )}
      {lines.map(({ key, line, ready: isReady }, at) => (
        <TourAnchor key={key} id={anchor(at === 0 ? 'line' : `line.${at}`)}>
          <DishLine
            orderId={orderId}
            lineKey={key}
            line={line}
            ready={isReady}
            stationIds={stationIds}
            markLine={marks.markLine}
          />
        </TourAnchor>
      ))}
      <TourAnchor id={anchor('ready')} style={styles.foot}>
        {ready ? (
          <>
            {!delivery && (
              <PayButton label="استلم" onPress={() => marks.collect(orderId)} style={styles.grows} />
            )}
            {canTakeBack && (
              <Button variant="secondary" onPress={() => marks.takeBack(orderId)} style={styles.undo}>
                تراجع
              </Button>
            )}
          </>
        ) : (
          <PayButton label="جاهز" onPress={() => marks.markOrder(card)} style={styles.grows} />
        )}
      </TourAnchor>
    </View>
  )
})

function Head({ card, look }: { card: KitchenCard; look: Look }) {
  const { c } = useTheme()
  const { number, channel, table, round, ready, since } = card
  // Parts that are absent drop out before the joining, so no stray dot is left. Table 4 in round 2
  // gives the channel, «طاولة 4» and «إضافة 2»; in round 1 the last is missing, since a first
  // round is no addition.
  const where = [channel, table && `طاولة ${table}`, round > 1 && `إضافة ${round}`]
    .filter(Boolean)
    .join(' · ')
  return (
    <View style={styles.head}>
      <Num bold size={40}>
        {number}
      </Num>
      <Text bold size={17} tone={c.inkSoft} numberOfLines={2} grow>
        {where}
      </Text>
      <View style={[styles.badge, { backgroundColor: c[look.ground] }]}>
        {ready ? (
          <Text bold size={18} tone={c[look.ink]}>
            جاهز
          </Text>
        ) : (
          <Waiting since={since} tone={c[look.ink]} />
        )}
      </View>
    </View>
  )
}

/** The only part of a card that each second draws anew. */
function Waiting({ since, tone }: { since: string; tone: string }) {
  // The clock is read here and not in the card, so a tick passes by the head and the dishes.
  return (
    <Num bold size={22} tone={tone}>
      {elapsed(since, useNow())}
    </Num>
  )
}

/**
 * Hidden overflow clips the dish lines to the rounded corners.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 2.5, borderRadius: 18, overflow: 'hidden' },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingVertical: 8 },
  badge: { justifyContent: 'center', minHeight: 40, paddingHorizontal: 12, borderRadius: 12 },
  note: { paddingHorizontal: 14, paddingBottom: 10 },
  foot: { flexDirection: 'row', gap: 10, padding: 12 },
  grows: { flex: 1 },
  undo: { minWidth: 96 },
})

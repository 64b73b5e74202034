/** What one driver carries: his orders, and the money that he will bring for them. */
import { Pressable, StyleSheet, View } from 'react-native'

import { addressLine } from '@/core/food/addresses'
import { tripOf } from '@/core/food/delivery'
import type { DriverHolding, HeldOrder } from '@/core/food/handover'
import type { CounterOrder } from '@/core/food/order'
import { counted, NOUNS } from '@/core/values/counted'
import { clockOf } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Avatar } from '@/ui/panels/Avatar'
import { RowPress } from '@/ui/rows/RecordRow'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { MoreButton } from './MoreButton'
import { NAMELESS } from './OrderCard'

/**
 * Both callbacks pass untouched through DriverCard to each HeldRow, which hands them the whole
 * order. Leaving one out removes its control from the rows.
 */
type HeldActions = {
  /** Absent where nothing may be written. */
  onArrived?: (order: CounterOrder) => void
  /**
   * Absent, the rows end without the button for further options.
   */
  onMore?: (order: CounterOrder) => void
}

/**
 * HeldActions is mixed in flat rather than nested, so the card can collect whatever it does not
 * use itself and spread it onto the rows.
 */
type DriverCardProps = HeldActions & {
  holding: DriverHolding
  decimals: number
  /** A tour points at the first one. */
  isFirst: boolean
  /** Of many orders only the numbers are shown, until he is tapped. Absent where they are always in view. */
  folding?: { readonly isOpen: boolean; readonly onFlip: () => void }
  /**
   * Absent, the whole foot is left out: the button, its tour anchor and the ModuleTour beside it.
   */
  onSettle?: () => void
}

export function DriverCard(props: DriverCardProps) {
  // `actions` is the rest of the props, now just onArrived and onMore. A new prop that is not
  // picked out here would be spread onto each HeldRow as well.
  const { holding, decimals, isFirst, folding, onSettle, ...actions } = props
  const { c } = useTheme()
  // Without `folding` the card counts as open, so a caller that passes nothing gets the order rows
  // in view.
  const isOpen = !folding || folding.isOpen
  // Undefined without onSettle. The value serves below both as the condition for the foot and as
  // its content, with or without the tour anchor around it.
  const settle = onSettle && (
    <Button variant="soft" onPress={onSettle}>
      حاسب السائق
    </Button>
  )
  // The foot gets a rule and top padding only while order rows stand above it; folded, it follows
  // the head directly. The anchor and the tour belong to the card marked isFirst, so that the tour
  // id is not repeated on each driver.
  return (
    <Card style={styles.card}>
      <Head holding={holding} decimals={decimals} folding={folding} />
      {isOpen &&
        holding.orders.map((held) => (
          <HeldRow key={held.order.id} held={held} decimals={decimals} {...actions} />
        ))}
      {settle && (
        <View style={[styles.foot, isOpen && [styles.ruled, { borderColor: c.ruleSoft }]]}>
          {isFirst ? <TourAnchor id="delivery.handover">{settle}</TourAnchor> : settle}
          {isFirst && <ModuleTour id="delivery" />}
        </View>
      )}
    </Card>
  )
}

/**
 * Draws the line that stays in view when the card is folded. The whole line is the press target,
 * but onPress is undefined without `folding`, and then the arrow is left out too.
 */
function Head({ holding, decimals, folding }: Pick<DriverCardProps, 'holding' | 'decimals' | 'folding'>) {
  const { c } = useTheme()
  const { orders, total } = holding
  // `||` rather than `??`, so an empty name is replaced as well as a missing one. The avatar and
  // the spoken label use the same result.
  const name = holding.driverName || 'السائق'
  // The spaces at both ends matter: name, this text and the money are joined with nothing between
  // them, in the spoken label and on screen alike.
  const carries = ` · معه ${counted(orders.length, NOUNS.order)} بقيمة `
  const money = formatMoney(total, decimals)
  return (
    <RowPress
      accessibilityLabel={`${name}${carries}${money}`}
      onPress={folding?.onFlip}
      style={styles.head}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <Avatar name={name} />
      <View style={styles.words}>
        <Text bold size={16}>
          {name}
          <Text size={14} tone={c.inkSoft}>
            {carries}
          </Text>
          <Num bold size={18}>
            {money}
          </Num>
        </Text>
        {folding && !folding.isOpen && (
          <Muted size={13.5}>{orders.map(({ order }) => order.number).join('، ')}</Muted>
        )}
      </View>
      {folding && <LineIcon name={folding.isOpen ? 'up' : 'down'} color={c.muted} />}
    </RowPress>
  )
}

type HeldRowProps = HeldActions & { held: HeldOrder; decimals: number }

/**
 * One order in a driver's hands. Its trip state decides the time shown and the control at the end:
 * a delivered order gets a chip, one still on its way gets the arrival button if onArrived was
 * given.
 */
function HeldRow({ held: { order, total }, decimals, onArrived, onMore }: HeldRowProps) {
  const { c } = useTheme()
  // The default replaces only a missing name; an empty string would be shown as it is.
  const { number, customerName = NAMELESS } = order
  const hasArrived = tripOf(order) === 'delivered'
  // deliveredAt is read only for an order that has arrived, outAt for the others. Either may be
  // missing, and then clockOf is given an empty string.
  const when = hasArrived ? `وصل ${clockOf(order.deliveredAt ?? '')}` : `خرج ${clockOf(order.outAt ?? '')}`
  // Trimming removes a space left hanging if no time follows the word, and the filter drops an
  // empty address, so the separator stands only between two parts that have text.
  const line = [when.trim(), addressLine(order)].filter((part) => part !== '').join(' · ')
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <Num bold size={17} style={styles.number}>
        {number}
      </Num>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text grow numberOfLines={1} size={14.5}>
            {customerName}
          </Text>
          <Num bold>{formatMoney(total, decimals)}</Num>
        </View>
        <Muted size={12.5} numberOfLines={1}>
          {line}
        </Muted>
      </View>
      {hasArrived ? (
        <Chip tone="paid">وصل</Chip>
      ) : (
        onArrived && <ArrivedButton orderNumber={number} onPress={() => onArrived(order)} />
      )}
      {onMore && <MoreButton orderNumber={number} onPress={() => onMore(order)} />}
    </View>
  )
}

/**
 * The pressable area is at least TOUCH_TARGET in both directions while the coloured pill inside it
 * stays small. The label carries the order number because the visible word is the same on each
 * row.
 */
function ArrivedButton({ orderNumber, onPress }: { orderNumber: string; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={`وصل الطلب ${orderNumber}`}
      onPress={onPress}
      style={({ pressed }) => [styles.target, pressed && styles.pressed]}
    >
      <View style={[styles.pill, { backgroundColor: c.accentSoft }]}>
        <Text bold size={13} tone={c.accentFg}>
          وصل
        </Text>
      </View>
    </Pressable>
  )
}

/**
 * The card has no padding of its own, so that row rules and the pressed colour of the head run to
 * its edges; head, rows and foot each bring their own.
 */
const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 60, padding: 12 },
  words: { flex: 1 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 56,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  number: { minWidth: 24 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  target: { minWidth: TOUCH_TARGET, minHeight: TOUCH_TARGET, justifyContent: 'center' },
  pill: { paddingHorizontal: 12, paddingVertical: 4, borderRadius: 14 },
  pressed: { opacity: 0.6 },
  foot: { paddingHorizontal: 12, paddingBottom: 12 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth, paddingTop: 12 },
})

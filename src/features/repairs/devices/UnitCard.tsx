/*
 * Draws a card for one device from the unit, its state and its history, all passed in as props.
 * The status picks the chip, the sale details feed the buyer and warranty lines, and every history
 * event becomes a row. A row turns into a link only when its event names a record and a target
 * comes out for the user's capabilities.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { recordLinks } from '@/core/records/links'
import { nativeTarget } from '@/core/records/nativeTarget'
import { customerLabel } from '@/core/sales/invoice'
import { warrantySentence, warrantyState } from '@/core/sales/warranty'
import type { SerialUnit } from '@/core/stock/serials'
import type { UnitEvent } from '@/core/stock/unitHistory'
import { hrefFor } from '@/core/team/routeGates'
import { formatDay, formatDayShort, type IsoDay } from '@/core/values/days'
import { useCapabilities } from '@/store/team/capabilities'
import type { FoundUnit } from '@/store/views/serialUnits'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { EditUnitButton } from './ProductUnits'

/**
 * Label and chip tone for each status. A status without an entry here would break the
 * destructuring in UnitCard, so a new one has to be added in both places.
 */
const STATES = {
  stock: { label: 'في المخزون', tone: 'paid' },
  sold: { label: 'مباع', tone: 'accent' },
  out: { label: 'خارج المخزون', tone: 'warn' },
} as const

/**
 * Extends what the lookup yields with what only the caller knows: the product's name and whether
 * editing is offered.
 */
export type UnitCardProps = FoundUnit & {
  productName: string
  /** Absent for whoever may not change devices. */
  onEdit: ((unit: SerialUnit) => void) | undefined
}

/** One numbered device: where it is, until when it is under warranty, and its whole life. */
export function UnitCard({ unit, state, history, productName, onEdit }: UnitCardProps) {
  const { c } = useTheme()
  const format = useSetting('dateFormat')
  const { label, tone } = STATES[state.status]
  // The buyer line depends on sale and the warranty line on lastSale, two separate fields, so
  // either line can appear without the other.
  const { sale } = state
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <View style={styles.words}>
          <Text bold size={16}>
            {productName}
          </Text>
          <Num bold selectable>
            {unit.serial}
          </Num>
          {unit.serial2 && (
            <Num size={13} selectable tone={c.inkSoft}>
              {unit.serial2}
            </Num>
          )}
        </View>
        <Chip tone={tone}>{label}</Chip>
        {onEdit && <EditUnitButton unit={unit} onEdit={onEdit} />}
      </View>
      {sale && <Text>{`بيع إلى ${customerLabel(sale)} في ${formatDay(sale.date, format)}`}</Text>}
      {state.lastSale && <Warranty end={state.lastSale.warrantyUntil} />}
      {unit.note && <Muted size={12.5}>{unit.note}</Muted>}
      <View style={[styles.history, { borderColor: c.ruleSoft }]}>
        {history.map((event) => (
          <Event key={`${event.kind} ${event.date} ${event.label}`} event={event} />
        ))}
      </View>
    </Card>
  )
}

/**
 * Rendered only when there is a last sale, so a missing end means that sale carried no warranty,
 * not that the device was never sold.
 */
function Warranty({ end }: { end: IsoDay | undefined }) {
  const { c } = useTheme()
  const format = useSetting('dateFormat')
  // Returning here is fine because both hooks have already run; a hook added below this line would
  // break their order.
  if (!end) return <Muted>بلا ضمان</Muted>
  const { active } = warrantyState(end)
  return (
    <Text bold size={13} tone={active ? c.paid : c.muted}>
      {warrantySentence(end, formatDay(end, format))}
    </Text>
  )
}

/**
 * The first id present wins: invoice, then purchase, then work order. An event with both an
 * invoiceId and a workOrderId therefore opens the invoice, and one with none of the three has no
 * link.
 */
function linkOf({ invoiceId, purchaseId, workOrderId }: UnitEvent): string | undefined {
  if (invoiceId) return recordLinks.invoice(invoiceId)
  if (purchaseId) return recordLinks.purchase(purchaseId)
  return workOrderId && recordLinks.repair(workOrderId)
}

function Event({ event }: { event: UnitEvent }) {
  const { c } = useTheme()
  // The capabilities hook is called as an argument, so it runs for every event, even one without a
  // link, and before the early return below.
  const target = nativeTarget(hrefFor(linkOf(event), useCapabilities()))
  const words = (
    <>
      <Num size={12} tone={c.muted} style={styles.day}>
        {formatDayShort(event.date)}
      </Num>
      <Text size={13} tone={target ? c.accentFg : c.inkSoft} style={styles.words}>
        {event.label}
      </Text>
    </>
  )
  // Without a target the row is a plain view of the same words. The pressable version also gets
  // the taller touch height.
  if (!target) return <View style={styles.event}>{words}</View>
  return (
    <Pressable
      role="link"
      onPress={() => router.push(target)}
      style={({ pressed }) => [styles.event, styles.target, pressed && styles.pressed]}
    >
      {words}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { gap: 6 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  words: { flex: 1 },
  history: { marginTop: 4, paddingTop: 8, gap: 2, borderTopWidth: StyleSheet.hairlineWidth },
  event: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 32 },
  target: { minHeight: TOUCH_TARGET },
  day: { width: 82 },
  pressed: { opacity: 0.6 },
})

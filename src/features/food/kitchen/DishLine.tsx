/*
 * Draws one line of an order for the kitchen and ticks it ready or not ready when the row is
 * pressed. The tap goes to `markLine`, and until that has finished the row shows the state asked
 * for instead of the one in its props. Beneath the name come the wishes: what is left out or
 * added, notes, and the parts of a combined dish that belong to the chosen stations.
 */
import { memo, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { kitchenName } from '@/core/food/kitchenTickets'
import type { OrderLine } from '@/core/food/order'
import { formatNumber } from '@/core/values/numbers'
import { LineIcon } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { ReadyMarks } from './useReadyMarks'

type DishLineProps = {
  orderId: string
  lineKey: string
  line: OrderLine
  ready: boolean
  /** Those whose parts of a combined dish are shown; absent for all. */
  stationIds: readonly string[] | undefined
  markLine: ReadyMarks['markLine']
}

const NAME = 26
const DETAIL = 20

/** One dish, as large as a cook needs it from across the kitchen. The whole row ticks it off. */
export const DishLine = memo(function DishLine(props: DishLineProps) {
  // `memo` compares props by identity, so `line`, `stationIds` and `markLine` must keep theirs
  // between renders for a row to be skipped.
  const { orderId, lineKey, line, stationIds, markLine } = props
  const { c } = useTheme()
  // Drawn at the tap: on a slow tablet the order itself follows some frames later.
  const [asked, setAsked] = useState<boolean>()
  // `asked` can be false as well as true, hence `??`: with `||`, an untick would fall back to the
  // ready state in the props.
  const ready = asked ?? props.ready
  const name = kitchenName(line)
  const qty = formatNumber(line.qty)
  const press = () => {
    const marking = markLine(orderId, lineKey, !ready)
    // No promise means the tap was not taken, so the row neither vibrates nor changes.
    if (!marking) return
    haptic.toggle()
    setAsked(!ready)
    // From here the props decide again, so a later change to the order shows up in the row.
    marking.then(() => setAsked(undefined))
  }
  return (
    <Pressable
      role="checkbox"
      aria-checked={ready}
      aria-label={`${qty} ${name}`}
      onPress={press}
      style={({ pressed }) => [
        styles.row,
        { borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.paperAlt },
      ]}
    >
      <Tick on={ready} />
      <Num bold size={32} tone={ready ? c.muted : c.ink}>
        {qty}
      </Num>
      <View style={styles.words}>
        <Text bold size={NAME} tone={ready ? c.muted : c.ink} style={[styles.name, ready && styles.struck]}>
          {name}
        </Text>
        {wishesOf(line, stationIds).map(({ kind, text }) => (
          <Text key={kind} bold size={DETAIL} tone={ready ? c.muted : c[TONES[kind]]} style={styles.detail}>
            {text}
          </Text>
        ))}
      </View>
    </Pressable>
  )
})

/**
 * Theme colour for each kind of wish while the dish is not ready; a ready dish is muted
 * throughout. The keys also define which kinds exist.
 */
const TONES = { omits: 'debt', adds: 'inkSoft', notes: 'inkSoft', parts: 'inkSoft', note: 'warn' } as const

type Wish = { readonly kind: keyof typeof TONES; readonly text: string }

/** How the dish differs from what its name says, and what it is made of here. */
function wishesOf(
  { options = [], parts = [], note = '' }: OrderLine,
  stationIds: readonly string[] | undefined,
) {
  const labels = (kind: string) => options.filter((option) => option.kind === kind).map(({ label }) => label)
  // Without `stationIds` the optional call gives undefined and `?? true` keeps each part. An empty
  // list gives false and keeps none.
  const own = parts.filter(({ station }) => stationIds?.includes(station) ?? true)
  // The order here is the order on screen. A part with quantity 1 shows its name alone, one with 2
  // shows the number first. `notes` joins the options of kind note, while `note` is the text on
  // the line itself.
  const wishes: readonly Wish[] = [
    { kind: 'omits', text: labels('omit').join('، ') },
    {
      kind: 'adds',
      text: labels('add')
        .map((label) => `+ ${label}`)
        .join('، '),
    },
    { kind: 'notes', text: labels('note').join('، ') },
    {
      kind: 'parts',
      text: own.map(({ qty, name }) => (qty === 1 ? name : `${formatNumber(qty)} ${name}`)).join('، '),
    },
    { kind: 'note', text: note },
  ]
  // Kinds without text are dropped, so they leave no empty row.
  return wishes.filter(({ text }) => text)
}

const TICK = 34

/**
 * A filled disc with a check when ready, an outlined ring otherwise; both are 34 wide, so the
 * words beside them do not shift.
 */
function Tick({ on }: { on: boolean }) {
  const { c } = useTheme()
  return (
    <View
      style={[styles.tick, on ? { backgroundColor: c.paid } : { borderWidth: 2.5, borderColor: c.muted }]}
    >
      {on && <LineIcon name="check" size={22} stroke={3.5} color={c.card} />}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 10,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
    outlineOffset: -2,
    userSelect: 'none',
  } as object,
  words: { flex: 1 },
  // Close lines hold a dish together.
  name: { lineHeight: 38 },
  detail: { lineHeight: 30 },
  struck: { textDecorationLine: 'line-through' },
  tick: { width: TICK, height: TICK, borderRadius: TICK / 2, alignItems: 'center', justifyContent: 'center' },
})

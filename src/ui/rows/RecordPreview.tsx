/** The card that sums a record up. It travels with the row's record, for a surface that can show one. */
import { StyleSheet, View } from 'react-native'

import type { IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSettings } from '@/store/views/settings'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { Day } from '@/ui/text/Day'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'
import type { RowRecord } from './rowRecord'

/**
 * Each name is also a key of the theme's colours: the card looks it up as `c[...]`, so a name
 * added here needs a colour of that name.
 */
type Ink = 'debt' | 'paid' | 'warn' | 'ink' | 'muted'

export type PreviewSpec = {
  readonly icon: FlatIconName
  readonly tone?: Tone
  /** The kind of record, above its title. */
  readonly kicker: string
  readonly title: string
  readonly subtitle?: string
  /** Shown without its sign: `word` says which way it runs. */
  readonly amount?: { readonly word: string; readonly value: MoneyAmount; readonly tone?: Ink }
  /**
   * The label is the React key of its line, so the facts that are shown need different labels.
   */
  readonly facts?: readonly { readonly label: string; readonly value: string }[]
  readonly date?: IsoDay
  readonly status?: { readonly text: string; readonly tone?: Ink }
}

export const PREVIEW_W = 340
/**
 * The height of a card with an amount and a date or status, but without subtitle or facts.
 * `previewHeight` adds to it and takes away from it.
 */
export const PREVIEW_H = 196

const MOST_FACTS = 3

/**
 * Works the height out from the spec alone, under the same conditions by which the card shows its
 * parts. A change to the card's lines, text sizes or gaps has to be matched in these numbers.
 */
export function previewHeight({ subtitle, facts = [], amount, date, status }: PreviewSpec): number {
  // An empty subtitle counts as none, here as in the card. A subtitle and five facts add 18 + 24 *
  // 3 = 90, since only three facts are drawn.
  const added = (subtitle ? 18 : 0) + 24 * Math.min(facts.length, MOST_FACTS)
  // `amount` is tested as an object, so a value of 0 still keeps its band. With the 90 from above,
  // an amount and neither date nor status, the height is 196 + 90 - 34 = 252. A card with only
  // icon, kicker and title comes to 196 - 52 - 34 = 110.
  return PREVIEW_H + added - (amount ? 0 : 52) - (date || status ? 0 : 34)
}

/**
 * Takes element and height from one spec, so that the two cannot disagree, under the names that
 * `RowRecord` gives them.
 */
export function preview(spec: PreviewSpec): Pick<RowRecord, 'preview' | 'previewHeight'> {
  return { preview: <RecordPreview spec={spec} />, previewHeight: previewHeight(spec) }
}

export function RecordPreview({ spec }: { spec: PreviewSpec }) {
  const { icon, tone, kicker, title, subtitle, amount, facts, date, status } = spec
  const { c } = useTheme()
  const { decimals, currencySymbol } = useSettings()
  return (
    <View style={[styles.card, { backgroundColor: c.card }]}>
      <View style={styles.line}>
        <IconTile name={icon} tone={tone} size={34} />
        <View style={styles.rest}>
          <Muted size={12} numberOfLines={1}>
            {kicker}
          </Muted>
          <Text bold size={18} numberOfLines={1}>
            {title}
          </Text>
          {subtitle ? (
            <Text size={13} tone={c.inkSoft} numberOfLines={1}>
              {subtitle}
            </Text>
          ) : null}
        </View>
      </View>
      {amount && (
        <View style={[styles.line, styles.band, { borderColor: c.ruleSoft }]}>
          <Muted bold size={14} grow>
            {amount.word}
          </Muted>
          <Num bold size={26} tone={c[amount.tone ?? 'ink']}>
            {formatMoney(Math.abs(amount.value), decimals)}
          </Num>
          <Muted>{currencySymbol}</Muted>
        </View>
      )}
      <View>
        {facts?.slice(0, MOST_FACTS).map(({ label, value }) => (
          <View key={label} style={styles.line}>
            <Muted>{label}</Muted>
            <Text bold size={13} align="end" numberOfLines={1} grow>
              {value}
            </Text>
          </View>
        ))}
      </View>
      <View style={styles.line}>
        <View style={styles.rest}>{date ? <Day of={date} size={12} tone={c.muted} /> : null}</View>
        {status && (
          <Text
            bold
            size={12}
            tone={c[status.tone ?? 'muted']}
            style={[styles.status, { backgroundColor: c.paperAlt }]}
          >
            {status.text}
          </Text>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { flex: 1, gap: 12, padding: 18 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  rest: { flex: 1 },
  band: {
    paddingVertical: 4,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  status: { paddingHorizontal: 10, borderRadius: 11 },
})

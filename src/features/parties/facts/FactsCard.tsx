/*
 * Draws the facts of a party as rows of a titled panel. A row takes one of two shapes: a link as a
 * whole, when the caller gave an opener under the fact's key, or a plain row with selectable text
 * and, where reachOf finds a way to contact the party, a round button at its end. In plain rows
 * the fact's kind decides both where the value stands and how it is written.
 */
import type { PropsWithChildren } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import type { FactLine } from '@/core/parties/facts'
import { openLink } from '@/platform/device/links'
import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { Panel } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { reachOf } from './reach'

type FactsCardProps = PropsWithChildren<{
  title: string
  facts: readonly FactLine[]
  onEdit?: () => void
  icon?: FlatIconName
  /** Where a fact leads, by its key. */
  links?: Readonly<Record<string, (() => void) | undefined>>
}>

/** What is known of a party besides his account. Without any of it there is no card. */
export function FactsCard({ title, facts, onEdit, icon = 'user-id', links, children }: FactsCardProps) {
  // Children are dropped as well when there are no facts, so they cannot be the only content of
  // the card.
  if (facts.length === 0) return null
  const edit = onEdit && { label: 'تعديل', accessibilityLabel: `تعديل ${title}`, onPress: onEdit }
  return (
    <Panel title={title} icon={icon} action={edit}>
      {facts.map((fact) => (
        <Fact key={fact.key} fact={fact} onOpen={links?.[fact.key]} />
      ))}
      {children}
    </Panel>
  )
}

function Fact({ fact, onOpen }: { fact: FactLine; onOpen?: () => void }) {
  const { c } = useTheme()
  const { label, kind, value } = fact
  // An opener wins over reach: a phone fact with a link under its key opens that link and gets no
  // call button.
  if (onOpen) {
    return (
      <Pressable
        role="link"
        aria-label={`${label}: ${value}`}
        onPress={onOpen}
        style={({ pressed }) => [styles.fact, { borderColor: c.ruleSoft }, pressed && styles.pressed]}
      >
        <Muted>{label}</Muted>
        <Text bold align="end" grow numberOfLines={2} tone={c.accentFg}>
          {value}
        </Text>
      </Pressable>
    )
  }
  // Undefined for kinds other than phone, whatsapp and email, and then no button is drawn.
  const reach = reachOf(fact)
  return (
    <View style={[styles.fact, { borderColor: c.ruleSoft }]}>
      <View style={kind === 'long' || kind === 'email' ? styles.below : styles.beside}>
        <Muted>{label}</Muted>
        <Value fact={fact} />
      </View>
      {reach && (
        <Pressable
          role="button"
          aria-label={reach.label}
          onPress={() => openLink(reach.link)}
          style={styles.target}
        >
          {({ pressed }) => (
            <View style={[styles.circle, { backgroundColor: pressed ? c.accentSoft : c.paperAlt }]}>
              <FlatIcon name={reach.icon} size={18} color={c.accentFg} />
            </View>
          )}
        </Pressable>
      )}
    </View>
  )
}

function Value({ fact: { kind, value, unit, tone } }: { fact: FactLine }) {
  const { c } = useTheme()
  // The branches for long and email do not use this colour, so a debt tone changes nothing there.
  const ink = tone === 'debt' ? c.debt : c.ink
  if (kind === 'long') return <Text selectable>{value}</Text>
  if (kind === 'email') return <Num selectable>{value}</Num>
  if (kind === 'text') {
    return (
      <Text bold selectable align="end" grow tone={ink}>
        {value}
      </Text>
    )
  }
  // Phone, whatsapp and the kinds not named above end here. The value may shrink, which leaves
  // room for its unit on the same baseline.
  return (
    <View style={styles.figure}>
      <Num bold selectable tone={ink} style={styles.value}>
        {value}
      </Num>
      {unit ? <Muted size={12}>{unit}</Muted> : null}
    </View>
  )
}

/**
 * Fits a row of the least height: 50 less a padding of 8 above and below leaves 34. The touch
 * target around the circle has margins of -5, so it takes 10 less of the row's height than it
 * measures.
 */
const CIRCLE = 34

const styles = StyleSheet.create({
  pressed: { opacity: 0.6 },
  fact: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 50,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  beside: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12 },
  below: { flex: 1, gap: 2 },
  figure: { flex: 1, flexDirection: 'row', justifyContent: 'flex-end', alignItems: 'baseline', gap: 4 },
  value: { flexShrink: 1 },
  target: {
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    marginVertical: -5,
    marginEnd: -5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  circle: {
    width: CIRCLE,
    height: CIRCLE,
    borderRadius: CIRCLE / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})

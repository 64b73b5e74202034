/*
 * Draws the sample invoice from its head down to the total in words. Captions and coloured grounds
 * are drawn once, and whatever differs between samples sits in a Roll, which lays the outgoing
 * value and the incoming one over each other. The moments grow from 0 at the head to 330 at the
 * words, so a change runs down the paper. The total is added up from the lines, both for the
 * figure and for the words, so the two agree.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { tafqit } from '@/core/values/amountInWords'
import { formatDayShort, isoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Dinars, Figures, Roll, Words } from './Roll'
import { sampleTotal } from './samples'
import { MOMENTS } from './stage'
import type { Change } from './useReel'

/**
 * As literals, the places are known to lie within both the three lines of a sample and the three
 * moments in MOMENTS.lines.
 */
const LINES = [0, 1, 2] as const

/**
 * The light shadow is tinted blue; the dark one is black and stronger, to show on a dark ground.
 */
const SHADOWS = {
  light: '0 2px 6px rgba(34,71,199,0.08), 0 18px 40px rgba(34,71,199,0.18)',
  dark: '0 2px 6px rgba(0,0,0,0.35), 0 18px 40px rgba(0,0,0,0.45)',
}

/** The invoice itself. */
export function SamplePaper({ change }: { change: Change }) {
  const { c, isDark } = useTheme()
  // Formatted once, when the paper mounts, and not on each change of sample. A paper left open
  // past midnight keeps its first date.
  const [today] = useState(() => formatDayShort(isoDay()))
  return (
    <View
      style={[styles.paper, { backgroundColor: c.card, boxShadow: isDark ? SHADOWS.dark : SHADOWS.light }]}
    >
      <Head change={change} />
      <View style={[styles.rule, { backgroundColor: c.accent }]} />
      <View style={styles.party}>
        <Words size={10} tone={c.muted}>
          الزبون
        </Words>
        <Roll change={change} at={MOMENTS.customer} style={styles.rest}>
          {({ customer }) => (
            <Words bold size={11.5}>
              {customer}
            </Words>
          )}
        </Roll>
        <Figures size={9.5} tone={c.muted}>
          {today}
        </Figures>
      </View>
      {LINES.map((place) => (
        <ItemLine key={place} change={change} place={place} />
      ))}
      <View style={[styles.total, { backgroundColor: c.accent }]}>
        <Words bold size={12} tone={c.accentInk}>
          الإجمالي
        </Words>
        <Roll change={change} at={MOMENTS.total} align="end" style={styles.rest}>
          {(sample) => (
            <Figures bold size={14} tone={c.accentInk}>
              {formatMoney(sampleTotal(sample))}
            </Figures>
          )}
        </Roll>
        <Dinars />
      </View>
      <Roll change={change} at={MOMENTS.words} style={styles.inWords}>
        {(sample) => (
          <Words size={9.5} tone={c.muted}>
            {tafqit(sampleTotal(sample), { decimals: 3 })}
          </Words>
        )}
      </Roll>
    </View>
  )
}

/**
 * Its four slots share moment 0, so the initial, business, trade and number change together. The
 * badge between them belongs to every sample and does not roll.
 */
function Head({ change }: { change: Change }) {
  const { c } = useTheme()
  const slot = { change, at: MOMENTS.head }
  return (
    <View style={styles.head}>
      <Roll {...slot} align="center" style={[styles.initial, { backgroundColor: c.accent }]}>
        {({ initial }) => (
          <Words bold tone={c.accentInk}>
            {initial}
          </Words>
        )}
      </Roll>
      <View style={styles.names}>
        <Roll {...slot} style={styles.upperLine}>
          {({ business }) => (
            <Words bold size={13.5}>
              {business}
            </Words>
          )}
        </Roll>
        <Roll {...slot} style={styles.lowerLine}>
          {({ trade }) => (
            <Words size={9.5} tone={c.muted}>
              {trade}
            </Words>
          )}
        </Roll>
      </View>
      <View>
        <View style={[styles.kind, { backgroundColor: c.accent }]}>
          <Words bold size={9.5} tone={c.accentInk}>
            فاتورة
          </Words>
        </View>
        <Roll {...slot} align="center" style={styles.lowerLine}>
          {({ number }) => (
            <Figures size={9.5} tone={c.inkSoft}>
              {number}
            </Figures>
          )}
        </Roll>
      </View>
    </View>
  )
}

/**
 * One row of the invoice. The same place picks the line from the sample and its moment, so the
 * rows start at 140, 185 and 230 ms, each 45 after the one above. The outgoing and incoming
 * samples are both read at this place.
 */
function ItemLine({ change, place }: { change: Change; place: (typeof LINES)[number] }) {
  const { c, isDark } = useTheme()
  const slot = { change, at: MOMENTS.lines[place] }
  // Tints the first and third rows and leaves the middle one on the card's colour. The false it
  // yields there is ignored in a style array.
  const tint = place !== 1 && { backgroundColor: isDark ? c.cardAlt : c.paper }
  // A quantity of 1 is not written, but its slot keeps its 28 points, so the names and amounts
  // stay in line from row to row.
  return (
    <View style={[styles.line, tint]}>
      <Roll {...slot} style={styles.rest}>
        {({ lines }) => <Words size={11}>{lines[place].name}</Words>}
      </Roll>
      <Roll {...slot} align="center" style={styles.quantity}>
        {({ lines }) =>
          lines[place].qty > 1 && (
            <Figures size={10} tone={c.muted}>
              ×{lines[place].qty}
            </Figures>
          )
        }
      </Roll>
      <Roll {...slot} align="end" style={styles.amount}>
        {({ lines }) => (
          <Figures bold size={11}>
            {formatMoney(lines[place].total)}
          </Figures>
        )}
      </Roll>
    </View>
  )
}

/**
 * Every Roll needs its height from here or from a row that stretches it, since its layers are
 * absolute. Both columns of the head come to 19 + 16 = 35. With the rows and paddings the paper is
 * 227.5 high on a stage of 272, so the chip, 58 high at the bottom, overlaps its lower edge by
 * 13.5. A change of any height shifts that overlap.
 */
const styles = StyleSheet.create({
  paper: { width: 272, paddingHorizontal: 14, paddingTop: 13, paddingBottom: 12, borderRadius: 18 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  initial: { width: 32, height: 32, borderRadius: 10 },
  names: { flex: 1 },
  upperLine: { height: 19 },
  lowerLine: { height: 16 },
  kind: { height: 19, justifyContent: 'center', paddingHorizontal: 8, borderRadius: 6 },
  rule: { height: 1.5, marginTop: 7, borderRadius: 1 },
  party: { flexDirection: 'row', alignItems: 'center', gap: 6, height: 29 },
  rest: { flex: 1, alignSelf: 'stretch' },
  line: { flexDirection: 'row', height: 24, paddingHorizontal: 8, borderRadius: 6 },
  quantity: { width: 28 },
  amount: { width: 44 },
  total: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 30,
    marginTop: 6,
    paddingHorizontal: 8,
    borderRadius: 8,
  },
  inWords: { height: 18, marginTop: 4 },
})

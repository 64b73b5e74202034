/*
 * Offers the invoice templates as radio tiles, three to a row, each with a small drawn page above
 * its Arabic name. The chosen template belongs to the parent: a press only passes the template to
 * `onChange`, and the coloured ring and bold name move once a new `value` comes back. No pictures
 * are stored, since each page is drawn from the template's entry in `LAYOUTS`, tinted with the
 * accent that the parent passes in.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { INVOICE_TEMPLATES, type InvoiceTemplate } from '@/core/settings/documentDesign'
import { type DocLayout, LAYOUTS } from '@/features/print/kit/layouts'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { light } from '@/ui/theme/tokens'

/**
 * Typed as a full record, so a template added to `InvoiceTemplate` will not compile until it has a
 * name here. The same name is the tile's caption and its accessibility label.
 */
const NAMES: Readonly<Record<InvoiceTemplate, string>> = {
  classic: 'كلاسيكي',
  modern: 'حديث',
  plain: 'بسيط',
  formal: 'رسمي',
  banded: 'بشريط',
  minimal: 'هادئ',
  boxed: 'مجدول',
  stripe: 'بخط جانبي',
  letterhead: 'ترويسة',
  compact: 'مدمج',
  form: 'نموذج مسطّر',
}

type LayoutChoicesProps = {
  value: InvoiceTemplate
  /**
   * Has to be a "#" and six digits, because `Drawing` appends two alpha digits to it: "#2563eb"
   * becomes "#2563eb22", while a short code or a colour name would become an invalid colour.
   */
  accent: string
  onChange: (template: InvoiceTemplate) => void
}

export function LayoutChoices({ value, accent, onChange }: LayoutChoicesProps) {
  const { c } = useTheme()
  return (
    <View role="radiogroup" aria-label="شكل المستند" style={styles.tiles}>
      {INVOICE_TEMPLATES.map((template) => {
        const isChosen = template === value
        return (
          <Pressable
            key={template}
            role="radio"
            aria-label={NAMES[template]}
            aria-checked={isChosen}
            onPress={() => onChange(template)}
            style={({ pressed }) => [styles.tile, pressed && styles.pressed]}
          >
            <View style={[styles.frame, { borderColor: isChosen ? c.accentFg : c.rule }]}>
              <Drawing layout={LAYOUTS[template]} accent={LAYOUTS[template].mono ? DARK : accent} />
            </View>
            <Text size={12} bold={isChosen} align="center" tone={isChosen ? c.ink : c.muted}>
              {NAMES[template]}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

/**
 * Replaces the accent for layouts marked `mono`, so their tiles look the same whichever accent is
 * chosen.
 */
const DARK = '#1a1a1a'
const HAIR = '#c4ccc8'
/**
 * Each number is both the key of a body row and its place: rows 1 and 3 are the odd ones that take
 * the zebra or tinted ground.
 */
const ROWS = [0, 1, 2, 3]

/** The sheet in small: its head, its table and its total, drawn from what the layout says of them. */
function Drawing({ layout, accent }: { layout: DocLayout; accent: string }) {
  const { head, band, rule, thead, rows, total } = layout
  // A band head without `band` is filled with the full accent, so the name bar must switch to the
  // card colour or it would vanish into it. With `band`, the ground is the accent at alpha 22,
  // about 13%, and the bar can keep the accent.
  const isSolid = head === 'band' && !band
  const isGrid = rows === 'grid'
  return (
    <View style={styles.sheet}>
      {head === 'stripe' && <View style={[styles.stripe, { backgroundColor: accent }]} />}
      <View
        style={[
          styles.head,
          head === 'band' && { backgroundColor: band ? `${accent}22` : accent },
          (head === 'box' || head === 'frame') && { borderWidth: 1, borderColor: accent },
          head === 'letterhead' && styles.centred,
        ]}
      >
        <View style={[styles.name, { backgroundColor: isSolid ? light.card : accent }]} />
      </View>
      {rule && <View style={{ height: 2, backgroundColor: rule.ink === 'line' ? HAIR : accent }} />}
      <View style={[styles.table, isGrid && { borderWidth: 1, borderColor: HAIR }]}>
        <View style={[styles.row, { backgroundColor: thead === 'filled' ? accent : `${accent}55` }]} />
        {ROWS.map((row) => (
          <View
            key={row}
            style={[
              styles.row,
              row % 2 === 1 && rows === 'zebra' && { backgroundColor: '#eef2f0' },
              row % 2 === 1 && rows === 'tinted' && { backgroundColor: `${accent}22` },
              { borderBottomWidth: 1, borderColor: isGrid ? HAIR : '#e6ebe8' },
            ]}
          />
        ))}
      </View>
      <View
        style={[styles.total, total === 'filled' ? { backgroundColor: accent } : { borderColor: accent }]}
      />
    </View>
  )
}

/**
 * Three tiles of a third each fill the row exactly, so only a `rowGap` is set: a column gap would
 * push the third tile onto the next line. The stripe is positioned absolutely and so takes no part
 * in the sheet's `gap`. The sheet uses the light tokens, not the current theme, and so looks like
 * paper in a dark theme too.
 */
const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 12 },
  tile: { width: `${100 / 3}%`, alignItems: 'center', gap: 4 },
  pressed: { opacity: 0.6 },
  frame: { padding: 2, borderWidth: 2, borderRadius: 10 },
  sheet: {
    width: 74,
    height: 96,
    gap: 4,
    padding: 6,
    overflow: 'hidden',
    borderRadius: 6,
    backgroundColor: light.card,
  },
  stripe: { position: 'absolute', top: 0, bottom: 0, start: 0, width: 4 },
  head: { height: 16, padding: 4, justifyContent: 'center', borderRadius: 2 },
  centred: { alignItems: 'center' },
  name: { width: 26, height: 4, borderRadius: 2 },
  table: { marginTop: 2 },
  row: { height: 8 },
  total: {
    alignSelf: 'flex-end',
    width: 28,
    height: 9,
    borderWidth: 1,
    borderRadius: 2,
    borderColor: 'transparent',
  },
})

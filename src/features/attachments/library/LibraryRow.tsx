/*
 * Draws one attachment as a card: a wide press area with the picture and facts, a menu button
 * beside it, and chips for its records underneath. The row keeps no state of its own; the flags
 * and handlers come from its parent, while the theme, the date format and the resolved records are
 * read from hooks further down. While the list is selecting, the press area turns into a checkbox,
 * the menu button goes away and the chips stop leading anywhere, so a tap cannot leave the list by
 * accident.
 */
import { router } from 'expo-router'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'

import { refLine, type ScreenRef } from '@/core/attachments/resolveRef'
import type { Attachment } from '@/core/records/attachment'
import { Bytes } from '@/features/attachments/Bytes'
import { DocumentFace } from '@/features/attachments/DocumentFace'
import { LONG_PRESS_MS } from '@/features/attachments/DocumentTile'
import { dayOf, statusOf } from '@/features/attachments/documentWords'
import { useResolvedRefs } from '@/store/views/attachments'
import { useSetting } from '@/store/views/settings'
import { LineIcon } from '@/ui/icons/LineIcon'
import { SelectMark } from '@/ui/rows/SelectMark'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/**
 * The row only reports presses. What a press means, opening or ticking, is decided by the parent,
 * which must keep `onPress` in step with `isSelecting`.
 */
type LibraryRowProps = {
  document: Attachment
  isSelecting: boolean
  /**
   * Colours the card whatever the mode is, but the mark and the checked state are shown only
   * together with `isSelecting`.
   */
  isChosen: boolean
  /**
   * Lays a veil with a spinner over the picture. It does not disable the press area, so a second
   * tap still reaches `onPress`.
   */
  isOpening: boolean
  onPress: () => void
  onLongPress: () => void
  onMenu: () => void
}

/**
 * Side of the picture, handed to `DocumentFace`. The frame has no size of its own, so it and the
 * veil follow this number.
 */
const FACE = 52

/**
 * Chips shown before the rest is summed up as a number.
 */
const MOST_REFS = 2

/** One document of the library, with the records that it belongs to. */
export function LibraryRow(props: LibraryRowProps) {
  const { document, isSelecting, isChosen, isOpening, onPress, onLongPress, onMenu } = props
  const { c } = useTheme()
  const { name } = document
  // Both looks set the same two properties, so a row that is ticked changes its colours and never
  // its size.
  const look = isChosen
    ? { backgroundColor: c.accentSoft, borderColor: c.accentFg }
    : { backgroundColor: c.card, borderColor: c.ruleSoft }
  return (
    <View style={[styles.card, look]}>
      <View style={styles.row}>
        <Pressable
          role={isSelecting ? 'checkbox' : 'button'}
          aria-checked={isSelecting ? isChosen : undefined}
          aria-label={`${isSelecting ? 'تحديد' : 'فتح'} ${name}`}
          onPress={onPress}
          onLongPress={onLongPress}
          delayLongPress={LONG_PRESS_MS}
          style={({ pressed }) => [styles.main, pressed && styles.pressed]}
        >
          {isSelecting && <SelectMark on={isChosen} />}
          <View style={[styles.face, { borderColor: c.ruleSoft }]}>
            <DocumentFace document={document} size={FACE} />
            {isOpening && (
              <View style={[styles.veil, { backgroundColor: c.card }]}>
                <ActivityIndicator color={c.accent} />
              </View>
            )}
          </View>
          <Facts document={document} />
        </Pressable>
        {!isSelecting && (
          <Pressable role="button" aria-label={`خيارات ${name}`} onPress={onMenu} style={styles.menu}>
            <View style={[styles.dots, { backgroundColor: c.paperAlt }]}>
              <LineIcon name="more" size={18} stroke={3} color={c.inkSoft} />
            </View>
          </Pressable>
        )}
      </View>
      <Refs refs={document.refs} disabled={isSelecting} />
    </View>
  )
}

/**
 * Name, day with size, and a line for the state. That last line is there only when `statusOf`
 * gives something, so rows can differ in height.
 */
function Facts({ document }: { document: Attachment }) {
  const { c } = useTheme()
  const dateFormat = useSetting('dateFormat')
  // `tone` is used below as a key into the theme's colours, so each tone that `statusOf` gives
  // must be a colour name there.
  const state = statusOf(document)
  return (
    <View style={styles.facts}>
      <Text bold size={14} numberOfLines={1}>
        {document.name}
      </Text>
      <View style={styles.line}>
        <Muted size={11}>{dayOf(document, dateFormat)} ·</Muted>
        <Bytes n={document.size} />
      </View>
      {state && (
        <Text size={11.5} numberOfLines={2} tone={c[state.tone]}>
          {state.text}
        </Text>
      )}
    </View>
  )
}

/**
 * The list is cut before it is resolved, so at most two records are looked up for a row. The
 * number at the end counts from the full list: five refs give two chips and "+3".
 */
function Refs({ refs, disabled }: { refs: readonly string[]; disabled: boolean }) {
  const shown = useResolvedRefs(refs.slice(0, MOST_REFS))
  // Must stay below the hook, which has to run on each render. When nothing was resolved, the "+"
  // number is left out too.
  if (shown.length === 0) return null
  return (
    <View style={styles.refs}>
      {shown.map((resolved) => (
        <RefChip key={resolved.ref} resolved={resolved} disabled={disabled} />
      ))}
      {refs.length > MOST_REFS && <Num size={12}>{`+${refs.length - MOST_REFS}`}</Num>}
    </View>
  )
}

/** Leads to the record, where that still exists and has a page. */
function RefChip({ resolved, disabled }: { resolved: ScreenRef; disabled: boolean }) {
  const { c } = useTheme()
  // Absent when there is no page to go to. The chip then keeps its words but takes the muted
  // colours.
  const { target } = resolved
  const words = (
    <View style={[styles.chip, { backgroundColor: target ? c.accentSoft : c.paperAlt }]}>
      <Text size={11.5} numberOfLines={1} tone={target ? c.accentFg : c.muted}>
        {refLine(resolved)}
      </Text>
    </View>
  )
  // Uses the same outer style as the link, so chips with and without a page line up.
  if (!target) return <View style={styles.link}>{words}</View>
  return (
    <Pressable role="link" disabled={disabled} onPress={() => router.push(target)} style={styles.link}>
      {words}
    </Pressable>
  )
}

/**
 * `link` and `menu` take the height of a touch target although the chip and the dots drawn inside
 * are smaller. `flexShrink` lets two long chips share one line, and `overflow` on `face` cuts the
 * veil to the rounded corners.
 */
const styles = StyleSheet.create({
  card: { marginBottom: 8, padding: 10, borderRadius: 14, borderWidth: StyleSheet.hairlineWidth },
  row: { flexDirection: 'row', alignItems: 'center' },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  pressed: { opacity: 0.7 },
  face: { borderRadius: 10, borderWidth: StyleSheet.hairlineWidth, overflow: 'hidden' },
  veil: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', opacity: 0.85 },
  facts: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 4 },
  menu: {
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dots: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
  refs: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  link: { flexShrink: 1, minHeight: TOUCH_TARGET, justifyContent: 'center' },
  chip: { paddingHorizontal: 10, paddingVertical: 3, borderRadius: 10 },
})

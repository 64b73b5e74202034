/*
 * Shows one document as a tile: its face, a badge over it, a menu button in the corner and two
 * lines of text. One state from statusOf drives both the badge and the second line, which falls
 * back to the file's size when there is nothing to report. Presses go to the caller with the
 * document, and the caller says through isOpening when to show the spinner.
 */
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'

import type { Attachment } from '@/core/records/attachment'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { Bytes } from './Bytes'
import { DocumentFace } from './DocumentFace'
import { type DocumentState, statusOf } from './documentWords'

type DocumentTileProps = {
  document: Attachment
  isOpening: boolean
  onOpen: (document: Attachment) => void
  onMenu: (document: Attachment) => void
}

/**
 * Side of the face and width of the whole tile. The badge's offset is worked out from it as well,
 * so the three move together.
 */
export const TILE = 88

/**
 * Letting go sooner opens the document; holding this long asks for the menu, and the release then
 * does not open it.
 */
export const LONG_PRESS_MS = 350

/** One document in the strip of a record. */
export function DocumentTile({ document, isOpening, onOpen, onMenu }: DocumentTileProps) {
  const { c } = useTheme()
  const { name, size, status } = document
  const state = statusOf(document)
  // Failure alone colours the border. A document that waits keeps the plain one and is marked by
  // its badge and text.
  const border = status === 'failed' ? c.debt : c.rule
  return (
    <View style={styles.tile}>
      <Pressable
        role="button"
        aria-label={`فتح ${name}`}
        accessibilityHint="اضغط مطولًا للمشاركة أو الحذف"
        onPress={() => onOpen(document)}
        onLongPress={() => onMenu(document)}
        delayLongPress={LONG_PRESS_MS}
        style={({ pressed }) => [styles.face, { borderColor: border }, pressed && styles.pressed]}
      >
        <DocumentFace document={document} size={TILE} />
      </Pressable>
      <Badge state={state} isOpening={isOpening} />
      <Pressable
        role="button"
        aria-label={`خيارات ${name}`}
        onPress={() => onMenu(document)}
        style={styles.menu}
      >
        <View style={[styles.dots, { backgroundColor: c.card }]}>
          <LineIcon name="more" size={16} stroke={3} color={c.inkSoft} />
        </View>
      </Pressable>
      <Text bold size={11} numberOfLines={1}>
        {name}
      </Text>
      {state ? (
        <Text size={10} numberOfLines={1} tone={c[state.tone]}>
          {state.text}
        </Text>
      ) : (
        <Bytes n={size} size={10} />
      )}
    </View>
  )
}

/** A sign that it is being opened, waits, or has failed. The words under the tile say the same. */
function Badge({ state, isOpening }: { state: DocumentState | undefined; isOpening: boolean }) {
  const { c } = useTheme()
  // Opening comes first, so the spinner replaces the sign of waiting or failure until it ends.
  if (isOpening) {
    return (
      <View style={[styles.badge, { backgroundColor: c.card }]}>
        <ActivityIndicator size={14} color={c.accent} />
      </View>
    )
  }
  if (!state) return null
  // The tone tells the two states apart: statusOf gives 'debt' to a failure and 'warn' to a wait.
  const hasFailed = state.tone === 'debt'
  return (
    <View aria-hidden style={[styles.badge, { backgroundColor: hasFailed ? c.debt : c.card }]}>
      <FlatIcon
        name={hasFailed ? 'cloud-cross' : 'cloud-upload'}
        size={15}
        color={hasFailed ? c.debtInk : c.warn}
      />
    </View>
  )
}

const DOTS = 26

/**
 * The badge's top is 88 - 24 - 6 = 58 from the tile's top, which leaves 6 below it within the
 * face. It ignores touches, so a press on it reaches the face underneath. The menu's touch area is
 * larger than its visible dots and lies over the face's top corner.
 */
const styles = StyleSheet.create({
  tile: { width: TILE },
  face: {
    width: TILE,
    height: TILE,
    marginBottom: 4,
    borderRadius: 14,
    borderWidth: StyleSheet.hairlineWidth,
    overflow: 'hidden',
  },
  pressed: { opacity: 0.7 },
  badge: {
    position: 'absolute',
    top: TILE - 24 - 6,
    start: 6,
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  menu: {
    position: 'absolute',
    top: 0,
    end: 0,
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    alignItems: 'flex-end',
    padding: 5,
  },
  dots: { width: DOTS, height: DOTS, borderRadius: DOTS / 2, alignItems: 'center', justifyContent: 'center' },
})

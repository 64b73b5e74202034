/*
 * Edits one tag's name and colour in place of its line. The name lives in local state until it is
 * confirmed, while the colour is read from the tag itself, so the chosen swatch moves once the
 * parent passes the changed tag back. Both kinds of change hand the parent a whole tag, with the
 * other field as it is stored.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { cleanTagName, SALE_TAG_COLORS, TAG_NAME_MAX, tagColors } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type TagEditorProps = { tag: SaleTag; onChange: (changed: SaleTag) => void; onClose: () => void }

type SwatchProps = { color: string; label: string; isChosen: boolean; onPress: () => void }

const SWATCH = 32
const TICK_COLOUR = '#ffffff'

/** A colour is saved at the tap, the name only when it is confirmed. */
export function TagEditor({ tag, onChange, onClose }: TagEditorProps) {
  // Taken from the tag only when the editor opens, so a colour saved meanwhile does not overwrite
  // the typing.
  const [text, setText] = useState(tag.name)
  const name = cleanTagName(text)

  // The keyboard's done key gets here even while the button is disabled, hence the check for an
  // empty name. The editor closes without waiting for the save.
  const rename = () => {
    if (!name) return
    onChange({ ...tag, name })
    onClose()
  }

  // Tapping a colour leaves the editor open and passes on the stored name, not the typed one.
  // Going back therefore drops a new name but keeps a colour already tapped.
  return (
    <View style={styles.editor}>
      <Input
        aria-label="اسم الوسم"
        maxLength={TAG_NAME_MAX}
        returnKeyType="done"
        value={text}
        onChangeText={setText}
        onSubmitEditing={rename}
      />
      <View role="radiogroup" aria-label="لون الوسم" style={styles.swatches}>
        {SALE_TAG_COLORS.map(({ id, label }) => (
          <Swatch
            key={id}
            color={id}
            label={label}
            isChosen={id === tag.color}
            onPress={() => onChange({ ...tag, color: id })}
          />
        ))}
      </View>
      <View style={styles.buttons}>
        <Button disabled={!name} onPress={rename} style={styles.button}>
          احفظ
        </Button>
        <Button variant="secondary" onPress={onClose} style={styles.button}>
          رجوع
        </Button>
      </View>
    </View>
  )
}

/**
 * The swatch is drawn in the tag's foreground colour for the current theme, so the same id can
 * look different in dark mode.
 */
function Swatch({ color, label, isChosen, onPress }: SwatchProps) {
  const { c, isDark } = useTheme()
  return (
    <Pressable
      role="radio"
      aria-label={label}
      aria-checked={isChosen}
      onPress={onPress}
      style={[styles.centred, styles.ring, { borderColor: isChosen ? c.ink : 'transparent' }]}
    >
      <View style={[styles.centred, styles.swatch, { backgroundColor: tagColors(color, isDark).fg }]}>
        {isChosen && <LineIcon name="check" size={16} stroke={3} color={TICK_COLOUR} />}
      </View>
    </Pressable>
  )
}

/**
 * The ring is as large as a touch target although the circle inside is 32. Its border is 2 wide
 * even when transparent, so choosing a colour does not shift the layout.
 */
const styles = StyleSheet.create({
  editor: { gap: 12, padding: 14 },
  swatches: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between' },
  centred: { alignItems: 'center', justifyContent: 'center' },
  ring: { width: TOUCH_TARGET, height: TOUCH_TARGET, borderRadius: TOUCH_TARGET / 2, borderWidth: 2 },
  swatch: { width: SWATCH, height: SWATCH, borderRadius: SWATCH / 2 },
  buttons: { flexDirection: 'row', gap: 8 },
  button: { flex: 1 },
})

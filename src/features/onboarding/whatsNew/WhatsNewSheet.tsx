/*
 * Shows the release notes in a sheet, with a heading above and a button below the scrolling list.
 * It keeps no state: `useWhatsNew` says whether it is visible, and both the sheet's own closing
 * and the button call the same `dismiss`. The texts come from the notes module.
 */
import { StyleSheet, View } from 'react-native'

import { useWhatsNew } from '@/store/views/prompts'
import { Button } from '@/ui/controls/Button'
import { Icon3D } from '@/ui/icons/Icon3D'
import { IconTile } from '@/ui/icons/IconTile'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { WHATS_NEW, WHATS_NEW_LEAD, WHATS_NEW_TITLE } from './notes'

/** Tells an existing user, once, what the release has brought. `shell/start/LateRunners` loads it. */
export function WhatsNewSheet() {
  const { c } = useTheme()
  const { show, dismiss } = useWhatsNew()
  // The sheet is rendered even when there is nothing to show, and `visible` alone opens and closes
  // it. Heading and button stand outside the scroll view, so they stay put while the notes move.
  return (
    <CardSheet hasOwnList visible={show} onClose={dismiss} label={WHATS_NEW_TITLE} style={styles.sheet}>
      <View style={styles.head}>
        <Icon3D name="megaphone" size={88} />
        <Text role="heading" aria-level={2} bold size={21} align="center">
          {WHATS_NEW_TITLE}
        </Text>
        <Text size={14} tone={c.inkSoft} align="center">
          {WHATS_NEW_LEAD}
        </Text>
      </View>
      {/* It holds nothing else that takes the focus, so the arrow keys scroll it itself. */}
      <SheetScrollView tabIndex={0} style={styles.list} contentContainerStyle={styles.notes}>
        {WHATS_NEW.map(({ icon, title, text }) => (
          <View key={title} style={[styles.note, { backgroundColor: c.cardAlt, borderColor: c.ruleSoft }]}>
            {icon && <IconTile name={icon} size={40} />}
            <View style={styles.words}>
              <Text bold>{title}</Text>
              <Text size={13} tone={c.inkSoft}>
                {text}
              </Text>
            </View>
          </View>
        ))}
      </SheetScrollView>
      <Button onPress={dismiss}>حسنًا</Button>
    </CardSheet>
  )
}

/**
 * `maxHeight` lets a short list shrink and makes a longer one scroll at 380. The list can take the
 * focus, and `outlineWidth: 0` keeps a browser from drawing a ring around it.
 */
const styles = StyleSheet.create({
  sheet: { paddingBottom: 16 },
  head: { alignItems: 'center', gap: 6, paddingTop: 8, paddingBottom: 14 },
  list: { maxHeight: 380, marginBottom: 14, outlineWidth: 0 },
  notes: { gap: 10 },
  note: {
    flexDirection: 'row',
    gap: 12,
    padding: 12,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 16,
  },
  words: { flex: 1, gap: 2 },
})

/*
 * Settles which paper is meant, warns if that is a sheet with a ready pad, and lets whoever
 * manages the settings switch the pad off. It keeps no state of its own: switching off goes
 * through savePad, and the strip disappears once the stationery setting it reads has changed.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { savePad } from '@/books/settings/savePad'
import { resolvePaper } from '@/core/settings/devicePrint'
import type { Paper } from '@/core/settings/documentDesign'
import { isSheetPaper, padReady } from '@/core/settings/pads'
import { getCapabilities, useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius, TOUCH_TARGET } from '@/ui/theme/tokens'
import { useDevicePrint } from './deviceSettings'

/** Tells that documents on this paper go onto the business's pre-printed pad. Without one, it is this phone's paper. */
export function PadBanner({ paper: given }: { paper?: Paper }) {
  const { c } = useTheme()
  const { manageSettings } = useCapabilities()
  const [device] = useDevicePrint()
  const shop = useSetting('paper')
  const pads = useSetting('stationery')
  const paper = given ?? resolvePaper('print', { device, shop })
  // Pads are kept by sheet size, so the sheet test stands before the lookup. The hooks are all
  // called above this return, which keeps their order the same in each render.
  if (!isSheetPaper(paper) || !padReady(pads?.[paper])) return null

  const switchOff = async () => {
    // Asked again at the press, since manageSettings above is only as new as the last render.
    if (!getCapabilities().manageSettings) return
    // The press does not wait for this promise, so a failed save has to be caught here to reach
    // the user.
    await savePad(paper, { enabled: false }).catch((error: unknown) => alertRefusal(error))
  }
  return (
    <View role="alert" style={[styles.banner, { backgroundColor: c.warnSoft }]}>
      <FlatIcon name="document-text" size={20} color={c.warn} />
      <View style={styles.words}>
        <Text bold size={13} tone={c.warn}>
          الطباعة على ورق مطبوع مسبقًا: لن تُطبع الترويسة والشعار
        </Text>
        {!manageSettings && <Muted size={12}>يمكن لمن يدير الإعدادات إيقافها.</Muted>}
      </View>
      {manageSettings && (
        <Pressable
          role="button"
          onPress={switchOff}
          style={({ pressed }) => [styles.off, pressed && styles.pressed]}
        >
          <Text bold size={13} tone={c.warn}>
            إيقاف
          </Text>
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  banner: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingStart: 12, borderRadius: radius },
  words: { flex: 1, paddingVertical: 10 },
  off: { minWidth: 64, minHeight: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})

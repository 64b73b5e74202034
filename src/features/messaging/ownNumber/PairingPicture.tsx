/*
 * Shows the QR code in a square fitted to the window, with a note below it. While there is no
 * picture, or once it has ended, a dashed square of the same size stands in with a few words, so
 * the layout does not jump when the code comes or goes.
 */
import { Image } from 'expo-image'
import { StyleSheet, useWindowDimensions, View } from 'react-native'

import { WA_OWN_QR_OTHER_PHONE } from '@/core/messaging/ownNumber/words'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

const WIDEST = 340
const BESIDE = 64
const MARGIN = 24

/** The QR code that WhatsApp scans from another phone. */
export function PairingPicture({ qr, ended }: { qr: string | undefined; ended: boolean }) {
  const { c } = useTheme()
  const { width } = useWindowDimensions()
  // A window 390 wide gives a side of 326, and one 430 wide would give 366 but stops at 340. The
  // image is `MARGIN` smaller, so a side of 326 leaves 302 for the code and a white border of 12
  // all round, whatever the theme.
  const side = Math.min(width - BESIDE, WIDEST)
  const square = { width: side, height: side }
  return (
    <>
      {qr && !ended ? (
        <View style={[styles.square, square, styles.white]}>
          <Image
            source={qr}
            contentFit="contain"
            accessibilityLabel="رمز QR لربط واتساب"
            style={{ width: side - MARGIN, height: side - MARGIN }}
          />
        </View>
      ) : (
        <View style={[styles.square, square, styles.empty, { borderColor: c.muted }]}>
          <Muted align="center">{ended ? 'انتهت صلاحية هذا الرمز' : 'يجري تجهيز الرمز…'}</Muted>
        </View>
      )}
      <View style={[styles.note, { backgroundColor: c.paperAlt }]}>
        <Text size={12.5} tone={c.inkSoft}>
          {WA_OWN_QR_OTHER_PHONE}
        </Text>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  square: { alignSelf: 'center', alignItems: 'center', justifyContent: 'center', borderRadius: radius },
  white: { backgroundColor: '#ffffff' },
  empty: { padding: 24, borderWidth: 1.5, borderStyle: 'dashed' },
  note: { padding: 12, borderRadius: 10 },
})

/*
 * Shows the pairing code in large type, with the phone it is for and a button that copies it. Once
 * the code has ended it is greyed, struck through and no longer selectable, and the button goes,
 * so a dead code is not carried into WhatsApp.
 */
import { StyleSheet, View } from 'react-native'

import type { WaOwnPairing } from '@/core/messaging/ownNumber/ownNumber'
import { formatPairingCode, formatWaPhone, WA_OWN_METHOD_LABEL } from '@/core/messaging/ownNumber/words'
import { copyText } from '@/platform/device/clipboard'
import { Button } from '@/ui/controls/Button'
import { useBriefly } from '@/ui/controls/useBriefly'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

/**
 * How long the button keeps its tick and its word for copied: 1.8 seconds.
 */
const COPIED_MS = 1_800

/** The code that is typed into WhatsApp. */
export function PairingCode({ pairing, ended }: { pairing: WaOwnPairing; ended: boolean }) {
  const { c } = useTheme()
  const [isCopied, showCopied] = useBriefly(COPIED_MS)
  const { code, phone } = pairing

  // Takes the code as an argument because the one in the pairing may be undefined, and the button
  // exists only where it is known. The tick appears only if `copyText` reports success.
  const copy = async (code: string) => {
    if (await copyText(code)) showCopied()
  }

  // The code is shown grouped, 'ABCD1234' as 'ABCD-1234', but copied as it came, without the
  // hyphen. Until there is one, eight dashes hold its place.
  return (
    <View style={[styles.box, { backgroundColor: ended ? c.paperAlt : c.accentSoft }]}>
      <Muted align="center">{WA_OWN_METHOD_LABEL.code}</Muted>
      <Num
        bold
        size={32}
        align="center"
        selectable={!ended}
        tone={ended ? c.muted : c.ink}
        style={ended && styles.over}
      >
        {code ? formatPairingCode(code) : '--------'}
      </Num>
      {phone && (
        <Muted align="center">
          {'لرقم '}
          <Num size={13} tone={c.muted}>
            {formatWaPhone(phone)}
          </Num>
        </Muted>
      )}
      {code && !ended && (
        <Button
          variant="secondary"
          icon={
            isCopied ? (
              <LineIcon name="check" color={c.paid} />
            ) : (
              <FlatIcon name="copy" size={20} color={c.ink} />
            )
          }
          onPress={() => copy(code)}
          style={styles.copy}
        >
          {isCopied ? 'نُسخ' : 'انسخ الرمز'}
        </Button>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { gap: 8, padding: 16, borderRadius: radius },
  over: { textDecorationLine: 'line-through' },
  copy: { alignSelf: 'center', marginTop: 4 },
})

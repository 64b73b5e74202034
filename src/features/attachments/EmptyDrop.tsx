/*
 * Fills the place of an empty attachment list with a hint and two buttons, one for the camera and
 * one for a file. It picks nothing itself: onPick receives the kind, and the caller does the work
 * and reports it back through busy.
 */
import { StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { AttachKind } from './useAttach'

/** Stands where a record's attachments will be, with the two shortest ways to the first one. */
export function EmptyDrop({ busy, onPick }: { busy: boolean; onPick: (kind: AttachKind) => void }) {
  const { c } = useTheme()
  // Both buttons are disabled while busy, so neither can start a second pick from here before the
  // first is dealt with.
  return (
    <View style={[styles.box, { borderColor: c.rule }]}>
      <Muted align="center">
        صوّر الورقة أو أرفق ملفًا: فاتورة، إيصال، عقد. يبقى هنا مع السجل، ويُفتح من أي جهاز.
      </Muted>
      <View style={styles.buttons}>
        <Button
          variant="secondary"
          disabled={busy}
          icon={<FlatIcon name="camera" size={18} color={c.ink} />}
          onPress={() => onPick('camera')}
          style={styles.half}
        >
          تصوير
        </Button>
        <Button
          variant="secondary"
          disabled={busy}
          icon={<FlatIcon name="document-text" size={18} color={c.ink} />}
          onPress={() => onPick('file')}
          style={styles.half}
        >
          اختيار ملف
        </Button>
      </View>
    </View>
  )
}

/**
 * Equal flex makes the buttons share the row's width evenly, less the gap of 10, whatever their
 * labels.
 */
const styles = StyleSheet.create({
  box: { gap: 12, padding: 14, borderRadius: 14, borderWidth: 1, borderStyle: 'dashed' },
  buttons: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})

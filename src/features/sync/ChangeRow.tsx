/*
 * Draws one pending write as a row: title and detail on one side, amount and age on the other,
 * then an optional reason strip and the caller's buttons. The row keeps no state and reads no
 * clock, so whoever renders it decides when the age moves on.
 */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'
import { ago } from '@/store/sync/words'
import { changeDetail } from '@/store/views/syncSigns'
import type { PendingWrite } from '@/store/writes/storedJournal'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Tone, toneColors } from '@/ui/theme/tones'

/**
 * The tone picks both the tint and the ink of the strip, so the caller chooses a meaning and not
 * colours.
 */
type Reason = { readonly text: string; readonly tone: Tone }

/**
 * The present moment is passed in, which lets a list measure all its rows against the same one.
 */
type ChangeRowProps = PropsWithChildren<{ entry: PendingWrite; now: number; reason?: Reason }>

/** One write of the journal. Its children are the buttons under it. */
export function ChangeRow({ entry: { note, at }, now, reason, children }: ChangeRowProps) {
  const { c } = useTheme()
  // An empty string means that there is nothing to add to the title, and its line is then left
  // out. The amount is tested against undefined instead, so a write of 0 still shows its amount.
  const detail = changeDetail(note)

  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <View style={styles.words}>
          <Text bold size={14} numberOfLines={1}>
            {note.title}
          </Text>
          {detail !== '' && (
            <Muted size={12} numberOfLines={1}>
              {detail}
            </Muted>
          )}
        </View>
        <View style={styles.end}>
          {note.amount !== undefined && <Amount value={note.amount} size={14} />}
          <Muted size={11.5}>{ago(at, now)}</Muted>
        </View>
      </View>
      {reason && <ReasonStrip {...reason} />}
      {children && <View style={styles.line}>{children}</View>}
    </View>
  )
}

function ReasonStrip({ text, tone }: Reason) {
  const { bg, fg } = toneColors(useTheme().c, tone)
  return (
    <Text size={12.5} tone={fg} style={[styles.strip, { backgroundColor: bg }]}>
      {text}
    </Text>
  )
}

/**
 * The words take the width that the amount and age leave over, and are cut to one line each, so a
 * long title cannot push the figures out of the row.
 */
const styles = StyleSheet.create({
  row: { gap: 8, paddingTop: 8, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  words: { flex: 1 },
  end: { alignItems: 'flex-end' },
  strip: { paddingHorizontal: 10, paddingVertical: 6, borderRadius: 8 },
})

/*
 * Shows a card that previews a reminder and offers to turn notices on. The button runs `enable`,
 * which goes through `askOnce`; a grant starts a pass of reminders and may switch on the notices
 * of team sales. Granted, refused, failed, put off or closed, it ends in the same `done`, which
 * carries no outcome. The preview takes its words from the first due reminder in the store.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { changeSettings } from '@/features/settings/changeSettings'
import { getData } from '@/store/state/snapshot'
import { useFirstDueReminder } from '@/store/views/reminders'
import { AppMark } from '@/ui/brand/AppMark'
import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { Icon3D } from '@/ui/icons/Icon3D'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { remindAnew } from './followReminders'
import { askOnce } from './permission'

const TITLE = 'تذكيرات التحصيل'

type NotifyPromptProps = {
  visible: boolean
  /** He has closed it, put it off, or answered the system's question. */
  done: () => void
}

/** Shows what a reminder looks like before the system asks, which it does only once. */
export function NotifyPrompt({ visible, done }: NotifyPromptProps) {
  const [isBusy, setBusy] = useState(false)

  async function enable() {
    setBusy(true)
    // A failed request counts as a refusal, so the lines below still run and the card cannot stay
    // busy. Where permission is already held, this is true without a question.
    const isGranted = await askOnce().catch(() => false)
    if (isGranted) {
      // Not awaited, so the card closes without waiting for the books to be worked through.
      void remindAnew()
      wantTeamSales()
    }
    // Cleared before `done`: a parent that only hides the card would otherwise show it again with
    // its buttons disabled.
    setBusy(false)
    done()
  }

  return (
    <CardSheet visible={visible} onClose={done} label={TITLE} whenAway="hide">
      <View style={styles.content}>
        <Icon3D name="bell" size={72} />
        <SampleNotice />
        <Text role="heading" aria-level={2} bold size={20} align="center">
          {TITLE}
        </Text>
        <Muted align="center">
          إشعار واحد كل صباح بما لك عند الزبائن، وتنبيه عند كل فاتورة يسجّلها فريقك.
        </Muted>
        <Button busy={isBusy} disabled={isBusy} onPress={enable} style={styles.wide}>
          تفعيل الإشعارات
        </Button>
        <View style={styles.centred}>
          <TextLink label="لاحقًا" tone="soft" disabled={isBusy} onPress={done} />
        </View>
      </View>
    </CardSheet>
  )
}

/** The card promises them, and they are off until somebody chooses. */
function wantTeamSales(): void {
  const { settings } = getData()
  // Only a switch that was never set is filled in. A stored `false` is somebody's choice and
  // stays, and without loaded settings nothing is written.
  if (settings && settings.notify?.teamSale === undefined) void changeSettings({ notify: { teamSale: true } })
}

/** From his own books, where they hold a debt. */
function SampleNotice() {
  const { c } = useTheme()
  const reminder = useFirstDueReminder()
  // Title and body come from the same source, so a real title never stands over the sample text.
  const { title, body } = reminder ?? {
    title: 'تذكير الصباح',
    body: 'هكذا يصلك ما لك عند الزبائن كل صباح.',
  }
  return (
    <View style={[styles.notice, styles.wide, { backgroundColor: c.paperAlt }]}>
      <AppMark size={36} />
      <View style={styles.words}>
        <View style={styles.line}>
          <Text bold grow size={14} numberOfLines={1}>
            {title}
          </Text>
          <Muted size={12}>الآن</Muted>
        </View>
        <Text size={13.5} numberOfLines={2}>
          {body}
        </Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  content: { alignItems: 'center', gap: 12, paddingVertical: 8 },
  wide: { alignSelf: 'stretch' },
  centred: { alignSelf: 'center' },
  notice: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14, borderRadius: 18 },
  words: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})

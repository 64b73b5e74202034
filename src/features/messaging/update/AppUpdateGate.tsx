/*
 * Covers the app with a notice while the update verdict is mandatory, and draws nothing for the
 * other verdicts. The gate reads the shared verdict and hands its version info, with the function
 * that opens the store link, to the page inside the window. Pressing the button opens that link
 * but does not close the window. It goes away when the verdict changes, for example when a later
 * check finds that this build may run again.
 */
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import {
  type AppVersionInfo,
  storeHint,
  UPDATE_NOW,
  UPDATE_REQUIRED_BODY,
  UPDATE_REQUIRED_TITLE,
  versionLabel,
} from '@/core/messaging/appVersion'
import { SignOutLink } from '@/features/account/phone/SignOutLink'
import { useSession } from '@/store/session/session'
import { Button } from '@/ui/controls/Button'
import { IconTile } from '@/ui/icons/IconTile'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { AboveSheets } from '@/ui/sheets/AboveSheets'
import { ModalWindow } from '@/ui/sheets/ModalWindow'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useAppUpdate } from './appUpdate'

/**
 * Handed to the window as its close handler, so that a request to close it changes nothing.
 */
const staysShut = () => {}

/** Covers the whole app while its version may no longer run. Only an update lifts it. */
export function AppUpdateGate() {
  const { verdict, open } = useAppUpdate()
  // Past this line the type of the verdict is narrowed to the kind that carries `info`, which the
  // page needs.
  if (verdict.kind !== 'mandatory') return null
  return (
    <AboveSheets>
      <ModalWindow visible label={UPDATE_REQUIRED_TITLE} onRequestClose={staysShut}>
        <GatePage info={verdict.info} onUpdate={open} />
      </ModalWindow>
    </AboveSheets>
  )
}

function GatePage({ info, onUpdate }: { info: AppVersionInfo; onUpdate: () => void }) {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  // The link to sign out has no use without a user, so the foot leaves it out then.
  const isSignedIn = useSession().user !== null
  // An empty label is left out whole, as are empty notes, so neither leaves a gap or an empty box.
  const version = versionLabel(info)
  return (
    <View style={[styles.page, { backgroundColor: c.paper, paddingBottom: bottom + 12 }]}>
      <ColumnScroll onlyText>
        <View style={styles.words}>
          <IconTile name="import" size={56} />
          <Text role="heading" aria-level={1} bold size={22} align="center">
            {UPDATE_REQUIRED_TITLE}
          </Text>
          <Muted size={15} align="center">
            {UPDATE_REQUIRED_BODY}
          </Muted>
          {version !== '' && <Muted size={13}>{version}</Muted>}
          {info.notes !== '' && (
            <View style={[styles.notes, { backgroundColor: c.paperAlt }]}>
              <Text size={14}>{info.notes}</Text>
            </View>
          )}
        </View>
      </ColumnScroll>
      <View style={styles.foot}>
        <Button onPress={onUpdate}>{UPDATE_NOW}</Button>
        <Muted size={12} align="center">
          {storeHint(info.store)}
        </Muted>
        {isSignedIn && <SignOutLink />}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  words: { alignItems: 'center', gap: 12, paddingTop: 64 },
  notes: { alignSelf: 'stretch', borderRadius: 16, padding: 14, marginTop: 8 },
  foot: { width: '100%', maxWidth: 420, alignSelf: 'center', gap: 10, paddingHorizontal: 16, paddingTop: 12 },
})

/*
 * Lays out a full page with a picture, a heading, a line of explanation and a single button. It
 * holds no state: the caller gives all the words and decides what the button does, as the crash
 * page does by retrying and the not-found page by going home.
 */
import { StyleSheet } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { Icon3D, type PictureName } from '@/ui/icons/Icon3D'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

type DeadEndProps = {
  picture: PictureName
  title: string
  body: string
  action: string
  /**
   * Runs on each press; its result is not awaited here, so an async handler must deal with its own
   * failures.
   */
  onAction: () => void
}

/** A whole page that says why it goes no further here, with the one way out. */
export function DeadEnd({ picture, title, body, action, onAction }: DeadEndProps) {
  return (
    <Screen style={styles.page}>
      <Icon3D name={picture} size={104} style={styles.picture} />
      <Text role="heading" aria-level={1} bold size={20} align="center">
        {title}
      </Text>
      <Muted size={14} align="center">
        {body}
      </Muted>
      <Button onPress={onAction} style={styles.action}>
        {action}
      </Button>
    </Screen>
  )
}

const styles = StyleSheet.create({
  page: { alignItems: 'center', justifyContent: 'center', gap: 6, padding: 24 },
  picture: { marginBottom: 10 },
  action: { minWidth: 180, marginTop: 14 },
})

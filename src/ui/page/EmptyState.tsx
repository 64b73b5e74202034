/*
 * Draws a centred notice for a place with nothing to list: a title, with a picture, a line of text
 * and a button where given. While the first load is active, a fixed loading notice replaces the
 * caller's words.
 */
import { StyleSheet, View } from 'react-native'

import { useFirstLoadActive } from '@/store/sync/progress'
import { Button } from '@/ui/controls/Button'
import { Icon3D, type PictureName } from '@/ui/icons/Icon3D'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

type EmptyStateProps = {
  title: string
  body?: string
  icon?: PictureName
  /**
   * The button's label. Without `onAction` as well, no button is drawn.
   */
  action?: string
  onAction?: () => void
}

/** While the books are still arriving on this device, "there is nothing" may not be true. */
const STILL_LOADING: EmptyStateProps = {
  title: 'جارٍ تحميل بياناتك…',
  body: 'لم يكتمل تحميل دفترك إلى هذا الجهاز بعد، فقد يكون هنا ما لم يصل. سيظهر فور وصوله.',
}

export function EmptyState(props: EmptyStateProps) {
  // The words are swapped as a set: `STILL_LOADING` has no action, so the caller's button goes
  // too. The icon is read from `props` and stays.
  const { title, body, action, onAction } = useFirstLoadActive() ? STILL_LOADING : props
  return (
    <View style={styles.empty}>
      {props.icon && <Icon3D name={props.icon} size={104} style={styles.picture} />}
      <Text bold align="center">
        {title}
      </Text>
      {body ? <Muted align="center">{body}</Muted> : null}
      {action && onAction ? (
        <Button variant="secondary" onPress={onAction} style={styles.action}>
          {action}
        </Button>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  empty: { alignItems: 'center', gap: 6, paddingVertical: 48, paddingHorizontal: 24 },
  picture: { marginBottom: 6 },
  action: { marginTop: 6 },
})

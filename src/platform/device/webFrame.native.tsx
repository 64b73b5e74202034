/*
 * Shows a web page in a native web view that fills its place and hands the text of each message
 * from the page to `onMessage`. Films may start without a touch, and the page itself cannot be
 * scrolled.
 */
import { StyleSheet } from 'react-native'
import { WebView } from 'react-native-webview'

import type * as Browser from './webFrame'

export function WebFrame({ url, label, onMessage }: Browser.WebFrameProps) {
  return (
    <WebView
      accessibilityLabel={label}
      source={{ uri: url }}
      onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
      allowsInlineMediaPlayback
      mediaPlaybackRequiresUserAction={false}
      allowsPictureInPictureMediaPlayback={false}
      allowsFullscreenVideo
      scrollEnabled={false}
      bounces={false}
      showsHorizontalScrollIndicator={false}
      showsVerticalScrollIndicator={false}
      style={styles.page}
    />
  )
}

const styles = StyleSheet.create({ page: { flex: 1, backgroundColor: '#000000' } })

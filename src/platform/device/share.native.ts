/*
 * Opens the system's share sheet. For a text, a rejection becomes "failed"; for a file, it reaches
 * the caller.
 */
import { shareAsync } from 'expo-sharing'
import { Share } from 'react-native'

import type * as Sharing from './share'

export const shareText: typeof Sharing.shareText = (message) =>
  Share.share({ message }).then(
    ({ action }) => (action === Share.dismissedAction ? 'dismissed' : 'shared'),
    () => 'failed',
  )

export const shareFile: typeof Sharing.shareFile = ({ uri, mimeType, name }) =>
  shareAsync(uri, { mimeType, dialogTitle: name })

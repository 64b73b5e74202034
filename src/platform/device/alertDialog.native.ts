/*
 * Shows an alert in React Native's own dialog, where each button, or a dismissal, ends in
 * `answer`.
 */
import { Alert } from 'react-native'

import type * as Dialog from './alertDialog'

export const presentAlert: typeof Dialog.presentAlert = ({
  title,
  message,
  buttons,
  needsAnswer,
  answer,
}) => {
  Alert.alert(
    title,
    message,
    buttons.map((button) => ({ text: button.text, style: button.style, onPress: () => answer(button) })),
    { cancelable: !needsAnswer, onDismiss: () => answer() },
  )
  // Nothing here can take the dialog down, so it outlives a withdrawal.
  return undefined
}

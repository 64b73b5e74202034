import { Alert } from 'react-native'

import type * as Dialog from './alertDialog'

export const presentAlert: typeof Dialog.presentAlert = ({ title, message, buttons, answer }) => {
  Alert.alert(
    title,
    message,
    buttons.map((button) => ({ text: button.text, style: button.style, onPress: () => answer(button) })),
    { cancelable: true, onDismiss: () => answer() },
  )
}

/*
 * Implements `Push` with Firebase messaging. Messages that arrive, are opened or launched the app
 * all pass through `messageOf`, so listeners see one shape.
 */
import {
  deleteToken,
  getInitialNotification,
  getMessaging,
  getToken,
  onMessage,
  onNotificationOpenedApp,
  onTokenRefresh,
  type RemoteMessage,
} from '@react-native-firebase/messaging'

import type { Push, PushMessage } from './noPush'

/**
 * A message may carry data alone; title and body are then undefined.
 */
const messageOf = ({ data, notification }: RemoteMessage): PushMessage => ({
  data: data ?? {},
  title: notification?.title,
  body: notification?.body,
})

export const firebasePush: Push = {
  token: () => getToken(getMessaging()),
  deleteToken: () => deleteToken(getMessaging()),
  onToken: (listener) => onTokenRefresh(getMessaging(), listener),
  onMessage: (listener) => onMessage(getMessaging(), (message) => listener(messageOf(message))),
  onOpened: (listener) => onNotificationOpenedApp(getMessaging(), (message) => listener(messageOf(message))),
  // Firebase gives null when no notification started the app, which becomes undefined here.
  async thatLaunched() {
    const message = await getInitialNotification(getMessaging())
    return message ? messageOf(message) : undefined
  },
}

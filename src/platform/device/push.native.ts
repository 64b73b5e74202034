import { NO_PUSH } from './noPush'
import type * as Browser from './push'

// Without its settings, Firebase's native modules stay out of the build (react-native.config.js).
export const push: typeof Browser.push = process.env.EXPO_PUBLIC_FIREBASE_API_KEY
  ? require('./firebasePush').firebasePush
  : NO_PUSH

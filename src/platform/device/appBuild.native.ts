import Constants from 'expo-constants'
import { Platform } from 'react-native'

import type * as Browser from './appBuild'

/** 0 on an iPhone: the service tells of Android's versions, and its store looks after the others. */
export const APP_BUILD: typeof Browser.APP_BUILD =
  Platform.OS === 'android' ? Number(Constants.expoConfig?.android?.versionCode) || 0 : 0

/*
 * Both look a native module up by name, with calls that give null instead of throwing when it is
 * absent.
 */
import { requireOptionalNativeModule } from 'expo'
import { TurboModuleRegistry } from 'react-native'

import type * as Browser from './players'

export const hasVideoPlayer: typeof Browser.hasVideoPlayer = () =>
  requireOptionalNativeModule('ExpoVideo') !== null

export const hasWebPlayer: typeof Browser.hasWebPlayer = () =>
  TurboModuleRegistry.get('RNCWebViewModule') !== null

/*
 * Hands the scheme to React Native, which applies it to the whole app.
 */
import { Appearance } from 'react-native'

import type * as Browser from './appearance'

export const overrideAppearance: typeof Browser.overrideAppearance = (scheme) =>
  Appearance.setColorScheme(scheme)

/*
 * Takes the separator of the device's first locale, or a point if it names none.
 */
import { getLocales } from 'expo-localization'

import type * as Separator from './decimalSeparator'

export const decimalSeparator: typeof Separator.decimalSeparator = () =>
  getLocales()[0].decimalSeparator ?? '.'

import type { TextStyle } from 'react-native'

import { figureFieldStyle } from '@/ui/forms/Input'

const TYPED: TextStyle = { ...figureFieldStyle, writingDirection: 'ltr' }

/** The field of a device's number: capitals, and from left to right. A placeholder is a sentence, and stays one. */
export function numberField(value: string) {
  return {
    value,
    autoCapitalize: 'characters',
    autoCorrect: false,
    spellCheck: false,
    maxLength: 60,
    style: value === '' ? undefined : TYPED,
  } as const
}

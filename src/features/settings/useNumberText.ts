import { useState } from 'react'

import { useDebouncedText } from './useDebouncedText'
import type { TextBinding } from './useSettingText'

type NumberText = {
  readonly read: (text: string) => number
  readonly write: (value: number) => string
  readonly save: (value: number) => void
}

/** Binds an input to a number that saves itself a moment after it was typed. */
export function useNumberText(stored: number, { read, write, save }: NumberText): TextBinding {
  const [lastTyped, setLastTyped] = useState<string>()
  // "2." is stored as 2. Shown as "2" again, the next key would make 25 of what was to be 2.5.
  const isAsTyped = lastTyped !== undefined && read(lastTyped) === stored
  const [value, change] = useDebouncedText(isAsTyped ? lastTyped : write(stored), (text) => save(read(text)))

  function onChangeText(text: string) {
    change(text)
    setLastTyped(text)
  }

  return { value, onChangeText }
}

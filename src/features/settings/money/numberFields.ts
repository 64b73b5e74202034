/** The two settings that are typed as text and stored as numbers. */
import { useState } from 'react'

import { parseQty } from '@/core/values/typedNumbers'
import { changeSettings } from '@/features/settings/changeSettings'
import { useDebouncedText } from '@/features/settings/useDebouncedText'
import type { TextBinding } from '@/features/settings/useSettingText'
import { useSetting } from '@/store/views/settings'

export function useTaxField(): TextBinding {
  const rate = useSetting('defaultTaxRate')
  const [lastTyped, setLastTyped] = useState<string>()
  // "2." is stored as 2. Shown as "2" again, the next key would make 25 of what was to be 2.5.
  const isAsTyped = lastTyped !== undefined && parseQty(lastTyped) === rate
  const [value, change] = useDebouncedText(isAsTyped ? lastTyped : String(rate || ''), (text) =>
    changeSettings({ defaultTaxRate: parseQty(text) }),
  )

  function onChangeText(text: string) {
    change(text)
    setLastTyped(text)
  }

  return { value, onChangeText }
}

export function useNextNumberField(): TextBinding {
  const [value, onChangeText] = useDebouncedText(String(useSetting('nextNumber')), (text) => {
    const nextNumber = Math.floor(parseQty(text))
    if (nextNumber >= 1) changeSettings({ nextNumber })
  })
  return { value, onChangeText }
}

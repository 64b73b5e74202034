/** The two settings that are typed as text and stored as numbers. */
import { firstSerialOf } from '@/core/sales/documentNumbers'
import { parseQty } from '@/core/values/typedNumbers'
import { changeSettings } from '@/features/settings/changeSettings'
import { useDebouncedText } from '@/features/settings/useDebouncedText'
import { useNumberText } from '@/features/settings/useNumberText'
import type { TextBinding } from '@/features/settings/useSettingText'
import { useSetting } from '@/store/views/settings'

/**
 * Shows the stored rate as text and saves what `parseQty` reads from it.
 */
export function useTaxField(): TextBinding {
  return useNumberText(useSetting('defaultTaxRate'), {
    read: parseQty,
    // Zero becomes an empty field, which lets the input's placeholder show.
    write: (rate) => String(rate || ''),
    save: (defaultTaxRate) => changeSettings({ defaultTaxRate }),
  })
}

export function useNextNumberField(): TextBinding {
  const [value, onChangeText] = useDebouncedText(String(useSetting('nextNumber')), (text) => {
    const typed = parseQty(text)
    // An empty field or a number below 1 is not saved, so "0.5" stays in the input while the
    // stored number remains. "12.7" is stored as 12.
    if (typed >= 1) changeSettings({ nextNumber: firstSerialOf(typed) })
  })
  return { value, onChangeText }
}

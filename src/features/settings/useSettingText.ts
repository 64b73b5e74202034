import type { BusinessSettings } from '@/core/settings/settings'
import { useSetting } from '@/store/views/settings'
import { changeSettings } from './changeSettings'
import { useDebouncedText } from './useDebouncedText'

export type TextSetting = Extract<
  keyof BusinessSettings,
  `merchant${string}` | 'currencySymbol' | 'numberPrefix'
>

export type TextBinding = { readonly value: string; readonly onChangeText: (text: string) => void }

/** Binds an input to a setting that is stored exactly as it is typed. */
export function useSettingText(key: TextSetting): TextBinding {
  const stored = useSetting(key) ?? ''
  const [value, onChangeText] = useDebouncedText(stored, (text) => changeSettings({ [key]: text }))
  return { value, onChangeText }
}

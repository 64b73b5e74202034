/*
 * Chooses between two fixed themes, by the stored mode or, when that is 'system', by the phone's
 * scheme, and hands the choice down through context.
 */
import { createContext, type PropsWithChildren, use } from 'react'
import { useColorScheme } from 'react-native'

import { useThemeMode } from './themeMode'
import { dark, light, type Palette, shadow } from './tokens'

export type Theme = { readonly c: Palette; readonly isDark: boolean; readonly cardShadow: string }

/**
 * Built once, so a new render of the provider passes the same object and redraws no reader.
 */
const LIGHT: Theme = { c: light, isDark: false, cardShadow: shadow.card }
const DARK: Theme = { c: dark, isDark: true, cardShadow: shadow.cardDark }

const ThemeContext = createContext(LIGHT)

export function ThemeProvider({ children }: PropsWithChildren) {
  const mode = useThemeMode()
  const phoneScheme = useColorScheme()
  const scheme = mode === 'system' ? phoneScheme : mode
  // A phone that reports no scheme gets the light theme.
  return <ThemeContext value={scheme === 'dark' ? DARK : LIGHT}>{children}</ThemeContext>
}

export function useTheme(): Theme {
  return use(ThemeContext)
}

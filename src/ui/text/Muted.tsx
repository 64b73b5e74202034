import { useTheme } from '@/ui/theme/ThemeProvider'
import { Text, type TextProps } from './Text'

/** Small grey text: hints, subtitles, what is said beside the main thing. */
export function Muted({ size = 13, ...rest }: TextProps) {
  const { c } = useTheme()
  return <Text size={size} tone={c.muted} {...rest} />
}

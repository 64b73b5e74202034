import type { PropsWithChildren } from 'react'

import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** A small line that explains what stands above it. */
export function Hint({ tone, children }: PropsWithChildren<{ tone?: string }>) {
  const { c } = useTheme()
  return (
    <Text size={11.5} tone={tone ?? c.muted}>
      {children}
    </Text>
  )
}

/*
 * Splits a number and its noun with `countedParts` and nests the figure inside the noun's text, so
 * that both run on as one phrase.
 */
import { countedParts, type NounForms } from '@/core/values/counted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Num } from './Num'
import { Text } from './Text'

type CountProps = { n: number; of: NounForms; size?: number; tone?: string }

/** A counted phrase, its figure in the figure face. */
export function Count({ n, of, size = 13, tone }: CountProps) {
  const { c } = useTheme()
  const { figure, noun } = countedParts(n, of)
  // Shared by both, since `Num` alone would fall back to size 15.
  const look = { size, tone: tone ?? c.muted }
  return (
    <Text {...look}>
      {figure && <Num {...look}>{figure}</Num>}
      {figure ? ` ${noun}` : noun}
    </Text>
  )
}

/*
 * Stacks the mark, the name and the line in a centred column. One `size` picks a row of `SIZES`,
 * so that the three grow together.
 */
import { StyleSheet, View } from 'react-native'

import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AppMark } from './AppMark'

/**
 * Takes its names from the keys of `SIZES`: a row added there is a valid `size` at once.
 */
type BrandProps = { size: keyof typeof SIZES; lede: string }

const SIZES = { large: { mark: 72, name: 40, line: 17 }, small: { mark: 52, name: 29, line: 15 } }

/** The mark on its shadow, the product's name as the page's heading, and one line about it. */
export function Brand({ size, lede }: BrandProps) {
  const { c } = useTheme()
  const { mark, name, line } = SIZES[size]
  // A quarter of the mark is the tile's own corner, 12 of 48: at 72 both are 18, so the shadow
  // follows its outline.
  return (
    <View style={styles.brand}>
      <View style={[styles.lifted, { borderRadius: mark / 4 }]}>
        <AppMark size={mark} />
      </View>
      <Text role="heading" aria-level={1} bold size={name} align="center">
        سابرل
      </Text>
      <Text size={line} align="center" tone={c.inkSoft}>
        {lede}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  brand: { alignItems: 'center' },
  lifted: { marginBottom: 8, boxShadow: '0 10px 24px rgba(34,71,199,0.32), 0 2px 6px rgba(34,71,199,0.18)' },
})

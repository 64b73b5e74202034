import { router } from 'expo-router'
import type { PropsWithChildren } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { cellAt, type StyleCell, type StyleFigures } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import { FittedNum } from '@/ui/text/FittedNum'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { toneColors } from '@/ui/theme/tones'
import { orBlank } from './orBlank'

type StockMatrixProps = { style: ProductStyle; cells: readonly StyleCell[]; figures: StyleFigures }

const TOTAL = 'المجموع'

/** What is there of each size and colour. */
export function StockMatrix({ style, cells, figures }: StockMatrixProps) {
  const { sizes, colours } = style
  const { pieces, bySize, byColour } = figures
  const sumsRows = colours.length > 1
  const sumsColumns = sizes.length > 1 && colours.length > 0
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.page}>
      <View style={styles.grid}>
        <View style={styles.row}>
          <Head isFirst>{sizes.length > 0 ? 'المقاس' : ''}</Head>
          {orBlank(colours).map((colour) => (
            <Head key={colour}>{colour || 'الكمية'}</Head>
          ))}
          {sumsRows && <Head>{TOTAL}</Head>}
        </View>
        {orBlank(sizes).map((size) => (
          <View key={size} style={styles.row}>
            <Place isFirst>{size !== '' && <Figure>{size}</Figure>}</Place>
            {orBlank(colours).map((colour) => (
              <Place key={colour}>
                <Cell cell={cellAt(cells, size, colour)} />
              </Place>
            ))}
            {sumsRows && (
              <Place>
                <Figure>{size ? (bySize.find((sum) => sum.size === size)?.stock ?? 0) : pieces}</Figure>
              </Place>
            )}
          </View>
        ))}
        {sumsColumns && (
          <View style={styles.row}>
            <Head isFirst>{TOTAL}</Head>
            {colours.map((colour) => (
              <Place key={colour}>
                <Figure>{byColour.find((sum) => sum.colour === colour)?.stock ?? 0}</Figure>
              </Place>
            ))}
            {sumsRows && (
              <Place>
                <Figure>{pieces}</Figure>
              </Place>
            )}
          </View>
        )}
      </View>
    </ScrollView>
  )
}

function Cell({ cell }: { cell: StyleCell | null }) {
  const { c } = useTheme()
  if (!cell) return null
  const { product, stock, low, out } = cell
  const { bg, fg } = toneColors(c, out ? 'debt' : low ? 'warn' : 'neutral')
  return (
    <Pressable
      role="button"
      aria-label={`${product.name}: ${stock}`}
      onPress={() => router.push({ pathname: '/product/[id]', params: { id: product.id } })}
      style={({ pressed }) => [styles.target, pressed && styles.pressed]}
    >
      <View style={[styles.tile, { backgroundColor: bg }]}>
        <FittedNum bold align="center" tone={out || low ? fg : c.ink} style={styles.figure}>
          {String(stock)}
        </FittedNum>
      </View>
    </Pressable>
  )
}

function Figure({ children }: { children: string | number }) {
  return (
    <FittedNum bold align="center">
      {String(children)}
    </FittedNum>
  )
}

function Head({ isFirst, children }: { isFirst?: boolean; children: string }) {
  const { c } = useTheme()
  return (
    <Place isFirst={isFirst}>
      <Text bold size={12} align="center" numberOfLines={1} tone={c.muted}>
        {children}
      </Text>
    </Place>
  )
}

function Place({ isFirst, children }: PropsWithChildren<{ isFirst?: boolean }>) {
  return <View style={[styles.place, isFirst && styles.first]}>{children}</View>
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: 14, paddingBottom: 14 },
  grid: { gap: 2 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  place: { width: 58 },
  first: { width: 48 },
  // The room between two tiles belongs to the targets, which makes them as tall as a thumb needs.
  target: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
  figure: { alignSelf: 'stretch' },
  tile: { height: 40, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})

/*
 * Lays out a style's stock as a grid with a row for each size and a column for each colour, plus
 * totals where they add something. Head, sizes and sums are built as rows of one shape and handed
 * to `SizeRows`, which keeps the sizes in sight. Each tile opens its product.
 */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { orBlank } from '@/core/catalogue/orBlank'
import { cellAt, type StyleCell, type StyleFigures } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import { FittedNum } from '@/ui/text/FittedNum'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { toneColors } from '@/ui/theme/tones'
import { SizeRows } from './SizeRows'

type StockMatrixProps = { style: ProductStyle; cells: readonly StyleCell[]; figures: StyleFigures }

const TOTAL = 'المجموع'

const WORDS_HEIGHT = 26

/** What is there of each size and colour. */
export function StockMatrix({ style, cells, figures }: StockMatrixProps) {
  const { sizes, colours } = style
  const { pieces, bySize, byColour } = figures
  const sumsRows = colours.length > 1
  // A total is left out where it would only repeat a figure. Two sizes in one colour get a row of
  // sums but no column of them, and one size in three colours gets the column alone. Without
  // colours there is no row of sums.
  const sumsColumns = sizes.length > 1 && colours.length > 0
  // Head, sizes and sums all go through here, so they have the same number of places and their
  // columns line up. `total` is dropped where rows are not summed.
  const placesOf = (ofColour: (colour: string) => ReactNode, total: ReactNode) => (
    <>
      {orBlank(colours).map((colour) => (
        <View key={colour} style={styles.place}>
          {ofColour(colour)}
        </View>
      ))}
      {sumsRows && <View style={styles.place}>{total}</View>}
    </>
  )
  const head = {
    key: 'head',
    height: WORDS_HEIGHT,
    size: <Head>{sizes.length > 0 ? 'المقاس' : ''}</Head>,
    places: placesOf((colour) => <Head>{colour || 'الكمية'}</Head>, <Head>{TOTAL}</Head>),
  }
  // A blank size shows no figure, and its total is that of all pieces, as it has no sum of its own
  // to look up.
  const rows = orBlank(sizes).map((size) => ({
    key: `size ${size}`,
    height: TOUCH_TARGET,
    size: size !== '' && <Figure>{size}</Figure>,
    places: placesOf(
      (colour) => <Cell cell={cellAt(cells, size, colour)} />,
      <Figure>{size ? (bySize.find((sum) => sum.size === size)?.stock ?? 0) : pieces}</Figure>,
    ),
  }))
  const sums = {
    key: 'sums',
    height: WORDS_HEIGHT,
    size: <Head>{TOTAL}</Head>,
    places: placesOf(
      (colour) => <Figure>{byColour.find((sum) => sum.colour === colour)?.stock ?? 0}</Figure>,
      <Figure>{pieces}</Figure>,
    ),
  }
  return (
    <View style={styles.page}>
      <SizeRows sizes={sizes} gap={2} rows={[head, ...rows, ...(sumsColumns ? [sums] : [])]} />
    </View>
  )
}

function Cell({ cell }: { cell: StyleCell | null }) {
  const { c } = useTheme()
  // Nothing is drawn where the style has no such piece, but the place around it keeps its width. A
  // piece with a stock of 0 still gets its tile.
  if (!cell) return null
  const { product, stock, low, out } = cell
  // `out` is asked first, so a piece that is both out and low takes the colours of 'debt'.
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

function Head({ children }: { children: string }) {
  const { c } = useTheme()
  return (
    <Text bold size={12} align="center" numberOfLines={1} tone={c.muted}>
      {children}
    </Text>
  )
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: 14, paddingBottom: 14 },
  place: { width: 58 },
  // The room between two tiles belongs to the targets, which makes them as tall as a thumb needs.
  target: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
  figure: { alignSelf: 'stretch' },
  tile: { height: 40, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})

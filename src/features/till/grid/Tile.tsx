/*
 * Draws the tiles of the till's grid, one for a product and a dashed one for goods outside the
 * catalogue. Tile works out the badge first, because its width decides how much room is left for
 * the price, and then picks a font size for the price to fit. Stock and the sold-out mark set the
 * badge and the opacity, while flash, sold-out and press compete for the background. Nothing here
 * keeps state: taps go to the handlers of the parent.
 */
import { memo } from 'react'
import { PixelRatio, Pressable, StyleSheet, View } from 'react-native'

import { type Product, roundStock } from '@/core/catalogue/product'
import { unitToName } from '@/core/catalogue/unitWords'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { RecordThumb } from '@/features/attachments/photos/RecordPhoto'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { figureSize, figureWidth } from '@/ui/text/figureSize'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Palette } from '@/ui/theme/tokens'
import { type Tone, toneColors } from '@/ui/theme/tones'

type TileProps = {
  product: Product
  /** What it costs today: less than its sale price while a promotion runs. */
  price: MoneyAmount
  /** Of its category. */
  hue: string | undefined
  /** It was just added to the bill. */
  flash: boolean
  decimals: number
  symbol: string
  large: boolean
  width: number
  /**
   * Used as a minimum, so a tile with large text can grow taller, whereas the width is exact.
   */
  height: number
  /** The dish is sold out for today. It can be tapped all the same, to be told so. */
  soldOut: boolean
  /**
   * Takes the product as an argument so that one function serves every tile. A closure for each
   * tile would be new at each render and defeat the memo.
   */
  onPick: (product: Product) => void
  onHold?: (product: Product) => void
}

type Badge = { readonly text: string; readonly tone: Tone }

const LONG_PRESS_MS = 450

/** What the price can't take of the tile's width: its edges and a gap, and as much around a badge. */
const EDGES = 21
/**
 * Both sums come from the styles at the end. EDGES is twice the padding of 8, twice the border of
 * 1 and the foot's gap of 3, which makes 21. BADGE_EDGES is twice the badge's padding of 5 and
 * another gap of 3, which makes 13. They must change together with those styles.
 */
const BADGE_EDGES = 13

/** One product on the till's grid. It is drawn again only when something of its own changes. */
export const Tile = memo(function Tile(props: TileProps) {
  const { product, price, hue, flash, decimals, symbol, large, width, height, soldOut, onPick, onHold } =
    props
  const { name, scientificName, imageId } = product
  const { c } = useTheme()
  const badge = badgeOf(product, soldOut)
  const unit = unitToName(product)
  const figure = formatMoney(price, decimals)
  // Text grows with the system's font scale, so the width is divided by it to compare with
  // unscaled font sizes. A tile of 132 at a scale of 1.2 counts as 110, which leaves 89 for the
  // price without a badge.
  const room =
    width / PixelRatio.getFontScale() - EDGES - (badge ? figureWidth(badge.text, 11) + BADGE_EDGES : 0)
  // aria-disabled only announces the state. Pressable gets no disabled prop, so both handlers
  // still run on a sold-out tile.
  return (
    <Pressable
      role="button"
      aria-label={soldOut ? `${name}، نفد اليوم` : name}
      aria-disabled={soldOut}
      delayLongPress={LONG_PRESS_MS}
      onPress={() => onPick(product)}
      onLongPress={onHold && (() => onHold(product))}
      style={({ pressed }) => [
        styles.tile,
        {
          width,
          minHeight: height,
          borderColor: flash ? c.paid : c.ruleSoft,
          backgroundColor: groundOf(c, { flash, soldOut, pressed }),
          opacity: opacityOf(product, soldOut),
        },
      ]}
    >
      {hue && <View style={[styles.stripe, { backgroundColor: hue }]} />}
      <View style={styles.head}>
        {imageId ? <RecordThumb imageId={imageId} size={large ? 44 : 36} radius={10} /> : null}
        <View style={styles.names}>
          <Text bold size={large ? 14 : 13} numberOfLines={scientificName ? 2 : 3} style={styles.name}>
            {name}
          </Text>
          {scientificName ? (
            <Muted size={11} numberOfLines={1}>
              {scientificName}
            </Muted>
          ) : null}
        </View>
      </View>
      <View style={styles.foot}>
        <Num bold size={figureSize(figure, large ? 17 : 15, room)} numberOfLines={1} style={styles.price}>
          {figure}
        </Num>
        <Muted size={11} numberOfLines={1} grow>
          {/* On a small tile there is no room for both. */}
          {unit ? `/ ${unit}` : symbol}
        </Muted>
        {badge && <TileBadge {...badge} />}
      </View>
    </Pressable>
  )
})

/**
 * The order of the checks matters. A dish sold out for today says so even if its stock is not
 * tracked, and an untracked product never gets a stock badge. A negative stock counts as empty.
 * The low level is inclusive: 4 left at a level of 4 shows "4", and without a level there is no
 * warning.
 */
function badgeOf({ trackStock, stock, lowStockAt }: Product, soldOut: boolean): Badge | undefined {
  if (soldOut) return { text: 'نفد اليوم', tone: 'debt' }
  if (!trackStock) return undefined
  if (stock <= 0) return { text: 'نفد', tone: 'debt' }
  return lowStockAt !== undefined && stock <= lowStockAt
    ? { text: String(roundStock(stock)), tone: 'warn' }
    : undefined
}

function TileBadge({ text, tone }: Badge) {
  const { bg, fg } = toneColors(useTheme().c, tone)
  return (
    <Num bold size={11} tone={fg} numberOfLines={1} style={[styles.badge, { backgroundColor: bg }]}>
      {text}
    </Num>
  )
}

type Look = { readonly flash: boolean; readonly soldOut: boolean; readonly pressed: boolean }

/**
 * The flash wins over everything, so the cashier sees that the tap counted. A sold-out tile keeps
 * its ground even while pressed.
 */
function groundOf(c: Palette, { flash, soldOut, pressed }: Look): string {
  if (flash) return c.paidSoft
  if (soldOut) return c.paperAlt
  return pressed ? c.cardAlt : c.card
}

/**
 * Sold out for today is fainter than an empty shelf. A stock of 0 that is not tracked leaves the
 * tile at full strength.
 */
function opacityOf({ trackStock, stock }: Product, soldOut: boolean): number {
  if (soldOut) return 0.55
  return trackStock && stock <= 0 ? 0.72 : 1
}

type FreeTileProps = { width: number; height: number; onPress: () => void }

/** For what is not in the catalogue. */
export function FreeTile({ width, height, onPress }: FreeTileProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label="صنف حر"
      onPress={onPress}
      style={({ pressed }) => [
        styles.tile,
        styles.free,
        { width, minHeight: height, borderColor: c.rule, backgroundColor: pressed ? c.cardAlt : undefined },
      ]}
    >
      <FlatIcon name="tag-price" color={c.accentFg} />
      <Text bold size={13} tone={c.accentFg}>
        صنف حر
      </Text>
    </Pressable>
  )
}

/**
 * The stripe is positioned absolutely and takes no room from the content. The tile's hidden
 * overflow trims it to the rounded corners.
 */
const styles = StyleSheet.create({
  tile: {
    justifyContent: 'space-between',
    paddingHorizontal: 8,
    paddingTop: 8,
    paddingBottom: 7,
    borderWidth: 1,
    borderRadius: 12,
    overflow: 'hidden',
    userSelect: 'none',
  },
  free: { alignItems: 'center', justifyContent: 'center', gap: 4, borderStyle: 'dashed' },
  stripe: { position: 'absolute', top: 0, start: 0, end: 0, height: 3 },
  head: { flexDirection: 'row', gap: 6 },
  names: { flex: 1 },
  name: { lineHeight: 20 },
  foot: { flexDirection: 'row', alignItems: 'baseline', gap: 3 },
  price: { flexShrink: 1 },
  badge: { borderRadius: 6, paddingHorizontal: 5, paddingVertical: 1, overflow: 'hidden' },
})

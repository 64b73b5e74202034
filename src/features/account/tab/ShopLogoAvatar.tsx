/*
 * Draws a shop's logo inside a circle. The hook reads the logo once at a small size, works out how
 * it fits, and keeps the answer in a map shared by all users of the module. The component takes
 * that answer as a prop, so its caller renders it only once the hook has returned an analysis.
 */
import { Image } from 'expo-image'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { discardFile, writeTemporaryFile } from '@/platform/device/files'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type LogoFit, logoAvatar, logoAvatarFrame } from './logoAvatar'

type LogoAnalysis = LogoFit & { readonly size: { readonly width: number; readonly height: number } }

const ANALYSED_WIDTH = 64

/** Each logo is looked at once. Null is one that cannot be read. */
const analyses = new Map<string, LogoAnalysis | null>()

/** The whole text is too long to look up by. */
const keyOf = (logo: string) => `${logo.length}:${logo.slice(-48)}`

async function analyse(logo: string): Promise<LogoAnalysis | null> {
  // Only an image written as a base64 data URL passes. Any other text, a web address for instance,
  // gives null, which is remembered like a real answer.
  const [, mime, base64] = /^data:(image\/[\w+.-]+);base64,(.+)$/s.exec(logo) ?? []
  if (!mime || !base64) return null
  try {
    const { readPicture } = await import('@/features/settings/stamps/stampPicture')
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))
    const file = await writeTemporaryFile('logo.png', mime, bytes)
    try {
      const picture = await readPicture(file, ANALYSED_WIDTH)
      return { ...logoAvatar(picture), size: { width: picture.width, height: picture.height } }
    } finally {
      // Runs when the reading fails too, so the temporary file is discarded either way before the
      // outer catch turns the failure into null.
      discardFile(file)
    }
  } catch {
    return null
  }
}

/** Nothing until the logo has been looked at, null where it cannot be shown in a circle. */
export function useLogoAvatar(logo: string | undefined): LogoAnalysis | null | undefined {
  const key = logo && keyOf(logo)
  const [, redraw] = useState(0)
  useEffect(() => {
    // `has` and not `get`, because a stored null is an answer too: an unreadable logo is not tried
    // again.
    if (!logo || !key || analyses.has(key)) return
    let isShown = true
    void analyse(logo).then((found) => {
      // Stored even if the component has gone, so the next one finds it. The map is not React
      // state, hence the counter that forces a redraw.
      analyses.set(key, found)
      if (isShown) redraw((drawn) => drawn + 1)
    })
    return () => {
      isShown = false
    }
  }, [logo, key])
  return key ? analyses.get(key) : undefined
}

type ShopLogoAvatarProps = { logo: string; analysis: LogoAnalysis; size: number }

export function ShopLogoAvatar({ logo, analysis, size }: ShopLogoAvatarProps) {
  const { c } = useTheme()
  // The box is measured in points of the reduced picture, so that picture's size goes with it, not
  // the size of the original logo.
  const { width, height, left, top } = logoAvatarFrame(analysis, analysis.size, size)
  return (
    <View
      style={[
        styles.circle,
        { width: size, height: size, borderRadius: size / 2, backgroundColor: analysis.background },
        analysis.light && { borderWidth: StyleSheet.hairlineWidth, borderColor: c.rule },
      ]}
    >
      <Image
        source={logo}
        contentFit="fill"
        accessibilityLabel=""
        // A right-to-left line ends at its left.
        style={{ position: 'absolute', width, height, end: left, top }}
      />
    </View>
  )
}

const styles = StyleSheet.create({ circle: { overflow: 'hidden' } })

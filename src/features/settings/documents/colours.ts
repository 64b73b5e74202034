/** Colour codes, and the hue, saturation and brightness by which a colour is picked. */
import { clamp } from '@/core/values/numbers'
import { colourOf } from '@/features/print/kit/ink'

export type Hsv = {
  /** In degrees, up to 360. */
  readonly h: number
  /** From 0 to 1, as the brightness `v`. */
  readonly s: number
  readonly v: number
}

/** "#" and six small digits, or nothing. `allowsShort` takes "abc" for "aabbcc". */
export function parseHex(text: string, allowsShort = false): string | undefined {
  const digits = /^#?([\da-f]+)$/i.exec(text.trim())?.[1]?.toLowerCase()
  if (digits?.length === 6) return `#${digits}`
  return allowsShort && digits?.length === 3 ? `#${digits.replace(/./g, '$&$&')}` : undefined
}

export function hsvToHex({ h, s, v }: Hsv): string {
  const sector = (((h % 360) + 360) % 360) / 60
  const channel = (offset: number) => {
    const k = (offset + sector) % 6
    return 255 * clamp(v - v * s * Math.max(0, Math.min(k, 4 - k, 1)), 0, 1)
  }
  return colourOf([channel(5), channel(3), channel(1)])
}

export function hexToHsv(text: string): Hsv | undefined {
  const code = parseHex(text, true)
  if (!code) return undefined
  const share = (at: number) => Number.parseInt(code.slice(at, at + 2), 16) / 255
  const [red, green, blue] = [share(1), share(3), share(5)]
  const v = Math.max(red, green, blue)
  const spread = v - Math.min(red, green, blue)
  return { h: hueOf(red, green, blue, v, spread), s: v === 0 ? 0 : spread / v, v }
}

function hueOf(red: number, green: number, blue: number, largest: number, spread: number): number {
  if (spread === 0) return 0
  if (largest === red) return 60 * (((green - blue) / spread + 6) % 6)
  return largest === green ? 60 * ((blue - red) / spread + 2) : 60 * ((red - green) / spread + 4)
}

/** Black says nothing of hue and saturation, and grey nothing of hue: those stay as they were. */
export function followHex(current: Hsv, code: string): Hsv {
  const next = hexToHsv(code)
  if (!next) return current
  if (next.v === 0) return { ...current, v: 0 }
  return next.s === 0 ? { ...next, h: current.h } : next
}

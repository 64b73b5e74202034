/** The nine colours of personal pictures. They belong to the pictures, and are no tones of the theme. */
import type { PfHue } from '@/core/personal/icons'

/**
 * `bg` fills the square of a tile and `fg` draws its icon. `ShareLine` also uses `fg` for its bar.
 */
type HueColors = { readonly bg: string; readonly fg: string }

/**
 * Typed as a full record over `PfHue`, so a hue added there fails to compile until both tables
 * have it.
 */
const LIGHT: Readonly<Record<PfHue, HueColors>> = {
  azure: { bg: '#e3eafc', fg: '#2b5be0' },
  violet: { bg: '#efe8fc', fg: '#7445d4' },
  pink: { bg: '#fbe6ef', fg: '#c2417a' },
  teal: { bg: '#daf2f1', fg: '#0e8783' },
  orange: { bg: '#fde9da', fg: '#c55d14' },
  amber: { bg: '#fbf0cf', fg: '#9c6c00' },
  indigo: { bg: '#e6e7fb', fg: '#4a50c8' },
  sky: { bg: '#dcf0fa', fg: '#16799f' },
  slate: { bg: '#e8ecf1', fg: '#4c5a6c' },
}

/**
 * The backgrounds are translucent here, unlike the opaque light ones, so the surface behind a tile
 * shows through and affects its final colour.
 */
const DARK: Readonly<Record<PfHue, HueColors>> = {
  azure: { bg: 'rgba(90,130,255,0.20)', fg: '#9db8ff' },
  violet: { bg: 'rgba(150,110,255,0.20)', fg: '#c0a6ff' },
  pink: { bg: 'rgba(255,110,170,0.18)', fg: '#ff98c5' },
  teal: { bg: 'rgba(60,200,195,0.18)', fg: '#5fd8d2' },
  orange: { bg: 'rgba(255,150,80,0.18)', fg: '#ffab6e' },
  amber: { bg: 'rgba(245,190,70,0.18)', fg: '#f6c85a' },
  indigo: { bg: 'rgba(120,125,255,0.20)', fg: '#aeb2ff' },
  sky: { bg: 'rgba(90,190,245,0.18)', fg: '#74ccf6' },
  slate: { bg: 'rgba(170,185,205,0.16)', fg: '#b9c4d1' },
}

/**
 * Returns the table's own entry, which is shared between callers and therefore readonly.
 */
export function hueColors(hue: PfHue, dark: boolean): HueColors {
  return (dark ? DARK : LIGHT)[hue]
}

/** The faces that a business may choose for its documents. */
import type { ThemeSettings } from '@/core/settings/settings'

type Face = {
  readonly value: ThemeSettings['font']
  readonly label: string
  readonly hint: string
  /** What a document asks for. */
  readonly stack: string
}

/**
 * The family in each stack must match the one that faceRules declares, or the loaded face isn't
 * used.
 */
export const FONTS: readonly Face[] = [
  { value: 'thmanyah', label: 'ثمانية', hint: 'خط التطبيق', stack: "'ThmanyahSans', sans-serif" },
  { value: 'plex', label: 'بلكس', hint: 'واضح وهندسي', stack: "'IBM Plex Sans Arabic', sans-serif" },
  { value: 'cairo', label: 'القاهرة', hint: 'مألوف وعريض', stack: "'Cairo', sans-serif" },
]

/**
 * An unset or unknown font gets a stack of all three families, led by the one that faceRules also
 * falls back to.
 */
export function fontStackFor(font: string | undefined): string {
  const face = FONTS.find(({ value }) => value === font)
  return face?.stack ?? "'ThmanyahSans', 'IBM Plex Sans Arabic', 'Cairo', sans-serif"
}

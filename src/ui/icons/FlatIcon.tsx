import { FLAT_ICONS } from '@/ui/assets/flatIcons'
import { Drawing } from './Drawing'

/** A new name is listed in `assets/artwork.json`. */
export type FlatIconName = keyof typeof FLAT_ICONS

type FlatIconProps = { name: FlatIconName; size?: number; color: string }

const SVGS = new Map(
  Object.entries(FLAT_ICONS).map(([name, drawing]) => [name, `<svg viewBox="0 0 24 24">${drawing}</svg>`]),
)

/** A name out of a stored record may be one that this version lacks. It keeps its room all the same. */
const EMPTY_SQUARE = '<svg viewBox="0 0 24 24"></svg>'

export function FlatIcon({ name, size = 22, color }: FlatIconProps) {
  return <Drawing svg={SVGS.get(name) ?? EMPTY_SQUARE} size={size} color={color} />
}

/*
 * Renders a document's title in one of three looks: filled, outlined or bare text. The look is
 * worked out first from the layout and the band underneath, and the box around the title then
 * follows from whether that look has a ground or a border.
 */
import type { CSSProperties, ReactNode } from 'react'

import { PAPER } from './ink'
import { LAYOUTS } from './layouts'
import type { bandInks, SheetPalette } from './palette'

type TitleChipProps = {
  title: string
  palette: SheetPalette
  /** Of the head that it stands on. */
  band?: ReturnType<typeof bandInks>
  size: string
  /** Where it stands as text alone. */
  textSize: string
}

/** What a document is, marked as the business's layout marks titles. */
export function TitleChip({ title, size, textSize, ...ground }: TitleChipProps): ReactNode {
  const look = lookOn(ground)
  // Bare text has no edge to keep away from, so it drops the padding and takes the text size.
  const isText = !look.background && !look.border
  const chip: CSSProperties = {
    display: 'inline-block',
    padding: isText ? undefined : '0.8mm 2.5mm',
    borderRadius: '1.5mm',
    fontWeight: 700,
    fontSize: isText ? textSize : size,
    lineHeight: 1.4,
  }
  return <span style={{ ...chip, ...look }}>{title}</span>
}

function lookOn({ palette, band }: Pick<TitleChipProps, 'palette' | 'band'>): CSSProperties {
  const { design, accent, accentInk, onAccent } = palette
  const { chip } = LAYOUTS[design]
  // This comes first, since a solid band overrules the layout's own choice of chip.
  if (band?.isSolid) {
    // The chip is a thin veil over the band: a white one under white text, a black one under dark
    // text.
    const background = onAccent === PAPER ? 'rgba(255,255,255,.18)' : 'rgba(0,0,0,.12)'
    return { color: onAccent, background }
  }
  // Any other band forces the filled chip, even where the layout asks for an outline or text.
  // Without a band the layout decides.
  if (band || chip === 'fill') return { color: onAccent, background: accent }
  return chip === 'outline' ? { border: `0.3mm solid ${accent}` } : { color: accentInk }
}

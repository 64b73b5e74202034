import type { ReactNode } from 'react'

import { code128Bars, encodable } from './code128'

const HEIGHT = 40

/** As wide as its place. Nothing for a text that has no bars. */
export function Barcode({ text, heightMm }: { text: string; heightMm: number }): ReactNode {
  if (!encodable(text)) return null
  const { width, bars } = code128Bars(text)
  return (
    <svg
      role="img"
      aria-label={text}
      viewBox={`0 0 ${width} ${HEIGHT}`}
      preserveAspectRatio="none"
      style={{ display: 'block', width: '100%', height: `${heightMm}mm` }}
    >
      <path fill="#000000" d={bars.map(([x, bar]) => `M${x} 0h${bar}v${HEIGHT}h-${bar}z`).join('')} />
    </svg>
  )
}

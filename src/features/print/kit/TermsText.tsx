/*
 * Prints the fitted lines of the terms one under the other, bare or behind bullets, in the size
 * that the fitting decided on.
 */
import type { CSSProperties, ReactNode } from 'react'

import type { SheetScale } from './sheetType'
import type { TermsFit } from './terms'

type TermsLinesProps = {
  fit: TermsFit
  /** Each line with a bullet. */
  points?: boolean
  fs: SheetScale['fs']
  size?: number
  style?: CSSProperties
}

/** The terms as they were fitted. The design preview finds them by their mark. */
export function TermsLines({ fit, points, fs, size = -1.5, style }: TermsLinesProps): ReactNode {
  // A small fit goes one step down from the given size, so the default of -1.5 becomes -2.5. The
  // caller's style comes last and may override it.
  return (
    <div data-terms style={{ fontSize: fs(fit.small ? size - 1 : size), ...style }}>
      {fit.lines.map((line, at) => {
        // Space goes between lines only, so the first one starts flush with the top.
        const spacing = at > 0 ? '0.4mm' : undefined
        const text = { overflowWrap: 'anywhere' } as const
        if (!points)
          return (
            <div key={String(at)} style={{ marginTop: spacing, ...text }}>
              {line}
            </div>
          )
        // In a flex row the wrapped part of a long line stays beside the bullet and doesn't slip
        // under it. Screen readers skip the bullet.
        return (
          <div key={String(at)} style={{ display: 'flex', gap: '1.2mm', marginTop: spacing }}>
            <span aria-hidden style={{ flexShrink: 0 }}>
              •
            </span>
            <span style={text}>{line}</span>
          </div>
        )
      })}
    </div>
  )
}

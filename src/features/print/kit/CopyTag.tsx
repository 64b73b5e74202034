/*
 * Draws a small framed label, and nothing where the label is missing or empty, so that callers can
 * hand over an optional one unchecked.
 */
import type { CSSProperties, ReactNode } from 'react'

import { FORM_FRAME } from './layouts'

type CopyTagProps = { label?: string; fontSize: string; mono?: boolean; style?: CSSProperties }

/** Says whose copy this is. */
export function CopyTag({ label, fontSize, mono, style }: CopyTagProps): ReactNode {
  if (!label) return null
  const colour = mono ? '#000000' : FORM_FRAME
  const look: CSSProperties = {
    display: 'inline-block',
    padding: '0.4mm 2mm',
    border: `0.3mm solid ${colour}`,
    borderRadius: '1mm',
    background: '#ffffff',
    color: colour,
    fontWeight: 700,
    fontSize,
    lineHeight: 1.4,
  }
  // The caller's style comes last and wins over the look above.
  return <span style={{ ...look, ...style }}>{label}</span>
}

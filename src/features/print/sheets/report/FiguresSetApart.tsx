import type { ReactNode } from 'react'

import { N } from '@/features/print/kit/figures'

const FIGURE = /(\d+(?:[.,:/]\d+)*%?)/

/** A finished text, its figures left to right within it. */
export function FiguresSetApart({ text }: { text: string }): ReactNode {
  // Split at a group, every second piece is a figure.
  return text.split(FIGURE).map((piece, at) => (at % 2 === 1 ? <N key={String(at)}>{piece}</N> : piece))
}

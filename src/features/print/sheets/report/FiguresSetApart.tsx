import type { ReactNode } from 'react'

import { N } from '@/features/print/kit/figures'

/** A number with all that is written onto it, as in "#INV-7", "2025-01-03" or "Galaxy A15 Blue". */
const FIGURE =
  /((?:^[-−+]|#)?(?:[a-z]+(?:[ .,:/_-][a-z]+)*[ .,:/_-]?\d[a-z\d]*(?:[ .,:/_-][a-z\d]+)*|\d[a-z\d]*(?:[.,:/_-][a-z\d]+)*)%?)/i

/** A finished text, its figures left to right within it. */
export function FiguresSetApart({ text }: { text: string }): ReactNode {
  // Split at a group, every second piece is a figure.
  return text.split(FIGURE).map((piece, at) => (at % 2 === 1 ? <N key={String(at)}>{piece}</N> : piece))
}

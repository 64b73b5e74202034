/** Numbers and amounts on paper: left to right inside Arabic text, and point under point in a column. */
import type { CSSProperties, ReactNode } from 'react'

import { formatMoney, type MoneyAmount } from '@/core/values/money'

const FIGURES: CSSProperties = {
  fontVariantNumeric: 'tabular-nums',
  direction: 'ltr',
  unicodeBidi: 'isolate',
  display: 'inline-block',
  // A figure takes the room that it needs from the text beside it, and breaks only where a whole line is too short.
  overflowWrap: 'break-word',
  maxWidth: '100%',
}

const shownPlaces = (text: string) => text.split('.')[1]?.length ?? 0

/** Any number, date, phone or code. */
export function N({ children }: { children: ReactNode }): ReactNode {
  return <span style={FIGURES}>{children}</span>
}

type AmountProps = {
  minor: MoneyAmount
  decimals: number
  /** The most that any amount of its column shows. */
  places?: number
}

export function Amount({ minor, decimals, places = decimals }: AmountProps): ReactNode {
  const text = formatMoney(minor, decimals)
  const missing = places - shownPlaces(text)
  const pad = `${shownPlaces(text) > 0 ? '' : '.'}${'0'.repeat(Math.max(0, missing))}`
  return (
    <N>
      {text}
      {missing > 0 && <span style={{ visibility: 'hidden' }}>{pad}</span>}
    </N>
  )
}

/** How many places after the point a column of these amounts shows. */
export function columnPlaces(amounts: readonly MoneyAmount[], decimals: number): number {
  return Math.max(0, ...amounts.map((amount) => shownPlaces(formatMoney(amount, decimals))))
}

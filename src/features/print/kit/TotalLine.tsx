/** One figure of a sheet's sums: its label at the start, the amount at the end. */
import type { CSSProperties, ReactNode } from 'react'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { pxAt } from './DocHead'
import { N } from './figures'
import { SHEET_HAIR, SHEET_SOFT } from './palette'

/**
 * A strong line is bold, and its label keeps the surrounding ink where others go soft. Mono turns
 * the soft ink and the rule pure black, but leaves a strong label's colour alone.
 */
type TotalLineProps = {
  label: ReactNode
  value: MoneyAmount
  symbol: string
  decimals: number
  strong?: boolean
  k?: number
  mono?: boolean
}

export function TotalLine({
  label,
  value,
  symbol,
  decimals,
  strong,
  k = 1,
  mono,
}: TotalLineProps): ReactNode {
  const px = pxAt(k)
  const soft = mono ? '#000000' : SHEET_SOFT
  // Only the type follows k. Gap, padding and rule keep their size at any scale.
  const row: CSSProperties = {
    display: 'flex',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: '4mm',
    padding: '1mm 0',
    borderBottom: `1px solid ${mono ? '#000000' : SHEET_HAIR}`,
    fontWeight: strong ? 700 : undefined,
  }
  // The label may shrink and break anywhere while the amount stays on one line, so a long label
  // gives way to the figure.
  return (
    <div style={row}>
      <span
        style={{
          minWidth: 0,
          overflowWrap: 'anywhere',
          fontSize: px(12.5),
          color: strong ? undefined : soft,
        }}
      >
        {label}
      </span>
      <span style={{ whiteSpace: 'nowrap' }}>
        <N>{formatMoney(value, decimals)}</N> <span style={{ fontSize: px(11), color: soft }}>{symbol}</span>
      </span>
    </div>
  )
}

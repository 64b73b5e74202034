import type { ReactNode } from 'react'

import type { InvoiceLine } from '@/core/sales/invoice'
import type { BusinessSettings } from '@/core/settings/settings'
import { itemImageFor } from '@/store/views/recordImages'

type PicturedItemProps = {
  item: InvoiceLine
  settings: Pick<BusinessSettings, 'hideItemImages'>
  /** The business's type size. */
  k: number
  /** Its corners follow those of the table. */
  square?: boolean
  hair: string
  children: ReactNode
}

/** What a line says, beside the photo of its product. One that has not arrived on this device is left out. */
export function PicturedItem({ item, settings, k, square, hair, children }: PicturedItemProps): ReactNode {
  const source = settings.hideItemImages ? undefined : itemImageFor(item)
  if (!source) return children
  return (
    <div style={{ display: 'flex', alignItems: 'center', gap: '2mm' }}>
      <ItemThumb src={source} sizeMm={Math.min(12, 8 * k)} square={square} hair={hair} />
      <div>{children}</div>
    </div>
  )
}

type ItemThumbProps = { src: string; sizeMm: number; square?: boolean; hair: string }

function ItemThumb({ src, sizeMm, square, hair }: ItemThumbProps): ReactNode {
  const size = `${sizeMm.toFixed(2)}mm`
  return (
    <img
      src={src}
      alt=""
      style={{
        display: 'block',
        flex: 'none',
        width: size,
        height: size,
        objectFit: 'cover',
        borderRadius: square ? '0.4mm' : `${Math.max(1, 0.22 * sizeMm).toFixed(2)}mm`,
        border: `0.2mm solid ${hair}`,
      }}
    />
  )
}

/*
 * Lays out the given marks as images in one wrapping row, each as high as markMm works out from
 * the base, the mark's own scale and the paper. The width follows the image's proportions, up to
 * the full width of the row. The kind doubles as the React key, so a list must not hold two marks
 * of one kind.
 */
import type { CSSProperties, ReactNode } from 'react'

import type { PrintMark } from '@/features/print/document'
import { markMm } from '@/features/print/kit/marks'
import type { InvoiceLook } from './invoiceLook'

type MarksProps = { look: InvoiceLook; marks: readonly PrintMark[]; base: number; style?: CSSProperties }

/** Stamps and signatures side by side. The design preview finds them by their mark. */
export function Marks({ look, marks, base, style }: MarksProps): ReactNode {
  return (
    <div data-nobreak style={{ display: 'flex', flexWrap: 'wrap', gap: '3mm', ...style }}>
      {marks.map(({ src, kind, scale }) => (
        <img
          key={kind}
          data-mark={kind}
          src={src}
          alt=""
          style={{
            height: `${markMm(base, scale, look.paper)}mm`,
            width: 'auto',
            maxWidth: '100%',
            objectFit: 'contain',
          }}
        />
      ))}
    </div>
  )
}

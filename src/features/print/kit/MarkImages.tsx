import type { CSSProperties, ReactNode } from 'react'

import type { Paper } from '@/core/settings/documentDesign'
import type { PrintMark } from '@/features/print/document'
import { markMm } from './marks'

type MarkImagesProps = {
  marks: readonly PrintMark[]
  /** Their height at the normal size, in millimetres. */
  base: number
  paper: Paper
  style?: CSSProperties
}

/** Stamps and signatures side by side. The design preview finds them by their mark. */
export function MarkImages({ marks, base, paper, style }: MarkImagesProps): ReactNode {
  if (marks.length === 0) return null
  return (
    <div data-nobreak style={{ display: 'flex', flexWrap: 'wrap', gap: '3mm', ...style }}>
      {marks.map(({ src, kind, scale }) => (
        <img
          key={kind}
          data-mark={kind}
          src={src}
          alt=""
          style={{
            height: `${markMm(base, scale, paper)}mm`,
            width: 'auto',
            maxWidth: '100%',
            objectFit: 'contain',
          }}
        />
      ))}
    </div>
  )
}

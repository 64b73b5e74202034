/** The outer box of what is printed in black on a roll, without the business's design. */
import type { CSSProperties, ReactNode } from 'react'
import { roundHalfUp } from '@/core/values/numbers'
import type { SheetSetting } from '@/features/print/document'
import { fontStackFor } from '@/features/print/page/documentFaces'
import { ROLL_BOX_MM, type RollPaper, widthOf } from '@/features/print/page/paper'

export const rollOf = (paper: string): RollPaper => (paper === '58mm' ? '58mm' : '80mm')

/** Gives the size of type on a roll: smaller on the narrow one, and never below what its printer draws sharply. */
export function rollType(
  paper: RollPaper,
  { narrow, smallest }: { readonly narrow: number; readonly smallest: number },
): (base: number) => number {
  const scale = paper === '58mm' ? narrow : 1
  return (base) => Math.max(smallest, roundHalfUp(base * scale))
}

type RollArticleProps = {
  name: 'kitchen-ticket' | 'repair-label' | 'repair-receipt'
  settings: SheetSetting['settings']
  paper: RollPaper
  style: CSSProperties
  children: ReactNode
}

export function RollArticle({ name, settings, paper, style, children }: RollArticleProps): ReactNode {
  return (
    <article
      className="print-sheet"
      dir="rtl"
      data-paper={paper}
      {...{ [`data-${name}`]: '' }}
      style={{
        boxSizing: 'border-box',
        ...widthOf(ROLL_BOX_MM[paper].box),
        padding: '2mm 0 4mm',
        background: '#ffffff',
        color: '#000000',
        fontFamily: fontStackFor(settings.theme.font),
        overflowWrap: 'anywhere',
        ...style,
      }}
    >
      {children}
    </article>
  )
}

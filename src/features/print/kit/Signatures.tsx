/** Where people sign: blocks side by side, each under a rule. */
import type { ReactNode } from 'react'

import type { PrintMark, SheetSetting } from '@/features/print/document'
import { pxAt } from './DocHead'
import { FORM_FRAME, LAYOUTS } from './layouts'
import { MarkImages } from './MarkImages'
import { markBaseMm } from './marks'
import { docPalette, softInk } from './palette'

/**
 * Captions and lines both serve as React keys, so within one sheet no two blocks may share a
 * caption and no two lines the same text. An empty or missing role leaves no row behind.
 */
type SignaturesProps = {
  setting: SheetSetting
  blocks: readonly (readonly [caption: string, role?: string])[]
  /** What each of them fills in by hand, with its dots. */
  lines: readonly string[]
  /** The business's stamps, above the blocks. */
  marks?: readonly PrintMark[]
}

/**
 * Derived from the props of the signatures, so the two can't drift apart when a type changes
 * there.
 */
type StampsProps = Pick<SignaturesProps, 'setting' | 'marks'>

/** At the end of the sheet, unless its pad is stamped by hand. */
export function Stamps({ setting: { paper, stationery }, marks = [] }: StampsProps): ReactNode {
  // Marks are dropped only where keepMarks is exactly false. A sheet without a pad, or a pad that
  // doesn't set it, keeps them, and with no marks given an empty list goes on.
  return (
    <MarkImages
      marks={stationery?.keepMarks === false ? [] : marks}
      base={markBaseMm(paper, 'footer-end')}
      paper={paper}
      style={{ justifyContent: 'flex-end', marginBottom: '3mm' }}
    />
  )
}

/**
 * Every block repeats the same lines. Blocks share the row equally, because they start from zero
 * width and may shrink below their content. A long row of dots is thus cut at the block's edge,
 * where it would otherwise wrap or push its neighbours aside.
 */
export function Signatures({ setting, blocks, lines, marks }: SignaturesProps): ReactNode {
  const { settings, paper, k, stationery } = setting
  const px = pxAt(k)
  const soft = softInk(setting)
  // Only a layout with a framed head, and only off the pad, gets the darker frame colour for its
  // signing rules. On a pad the soft ink is used whatever the layout.
  const isForm = !stationery && LAYOUTS[docPalette(settings).design].head === 'frame'
  return (
    <div style={{ paddingTop: '10mm' }}>
      <Stamps setting={setting} marks={marks} />
      <div style={{ display: 'flex', gap: paper === 'a4' ? '8mm' : '4mm' }}>
        {blocks.map(([caption, role]) => (
          <div
            key={caption}
            style={{
              flex: '1 1 0',
              minWidth: 0,
              paddingTop: '1mm',
              borderTop: `0.3mm solid ${isForm ? FORM_FRAME : soft}`,
            }}
          >
            <b style={{ fontSize: px(12) }}>{caption}</b>
            {role && <div style={{ color: soft, fontSize: px(10.5) }}>{role}</div>}
            {lines.map((line) => (
              <div
                key={line}
                style={{
                  overflow: 'hidden',
                  marginTop: '3mm',
                  color: soft,
                  fontSize: px(11),
                  whiteSpace: 'nowrap',
                }}
              >
                {line}
              </div>
            ))}
          </div>
        ))}
      </div>
    </div>
  )
}

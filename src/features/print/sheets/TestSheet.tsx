/** The page that shows whether a printer is ready, and prints the whole width of its paper. */
import type { ReactNode } from 'react'

import { PAPER_LABEL } from '@/core/settings/papers'
import { type DocumentKind, FOR_CUSTOMER, type SheetSetting } from '@/features/print/document'
import { NAMELESS } from '@/features/print/kit/Seller'
import { fontStackFor } from '@/features/print/page/documentFaces'
import { contentWidthMm, isRoll } from '@/features/print/page/paper'
import { Ruler } from './Ruler'

/**
 * Has no fields, as the page is drawn from the settings and the paper alone. Title and drawing
 * both pass over it.
 */
export type TestDoc = Record<never, never>

/**
 * Without `triesPad` this page is treated like an ordinary document, so a ready pad is used for it
 * when it goes to the printer, unless the job sets `stationery` to false.
 */
export const TEST_PAGE: DocumentKind<TestDoc> = {
  // Keeps the paper as asked, rolls included, since it is that very paper which is being tried.
  paperFor: (asked) => asked,
  copyLabels: () => FOR_CUSTOMER,
  // The trim removes the space left by an empty business name. The sheet itself puts NAMELESS in
  // that place.
  title: (_, { merchantName }) => `صفحة تجربة ${merchantName}`.trim(),
  draw: (_, setting) => <TestSheet {...setting} />,
}

function TestSheet({ settings, box }: Pick<SheetSetting, 'settings' | 'box'>): ReactNode {
  // The same figure sets the section's width, the ruler's length and the number in the text, so
  // what is read on paper can be held against what is measured.
  const width = contentWidthMm(box)
  const onRoll = isRoll(box.paper)
  // Padding is above and below only. With any at the sides, the black bar and the ruler would stop
  // short of the edges, and a cut edge wouldn't show. `as const` keeps 'center' a literal, which
  // the style's type asks for.
  const page = {
    width: `${width}mm`,
    padding: onRoll ? '3mm 0' : '6mm 0',
    background: '#fff',
    color: '#000',
    fontFamily: fontStackFor(settings.theme.font),
    fontSize: onRoll ? 12 : 14,
    lineHeight: 1.7,
    textAlign: 'center',
  } as const
  // The bar and the ruler fill the full width, so a side the printer can't reach shows as a
  // missing end or missing ticks.
  return (
    <section dir="rtl" lang="ar" className="print-sheet" data-nobreak style={page}>
      <div style={{ fontWeight: 800, fontSize: onRoll ? 16 : 20 }}>{settings.merchantName || NAMELESS}</div>
      <div style={{ marginTop: '1mm', fontWeight: 700 }}>صفحة تجربة</div>
      <div style={{ marginTop: '1mm' }}>
        الورق {PAPER_LABEL[box.paper]}، وعرض الطباعة {width} مم
      </div>
      <div style={{ height: '2mm', margin: '3mm 0 1mm', background: '#000' }} />
      <Ruler widthMm={width} />
      <div style={{ marginTop: '3mm' }}>إن ظهر هذا السطر كاملًا وبخط واضح فالطابعة جاهزة.</div>
    </section>
  )
}

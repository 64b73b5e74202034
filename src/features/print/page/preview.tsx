/** A document as it looks on paper, to be shown on a screen: one copy, without page breaks. */
import { type Paper, textScaleOf } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import { kindOf, type PrintDoc } from '@/features/print/documents'
import { addressOfFile } from '@/platform/device/paper'
import { faceRules } from './faceFiles'
import { markupOf } from './markup'
import { PRINT_BASE_CSS } from './pageCss'
import { contentWidthMm } from './paper'

const PIXELS_PER_MM = 96 / 25.4

const shells = new Map<string, Promise<string>>()

/** The page that sheets are painted into: one for each face, with an element "kd" for the sheet. */
export function previewShell(font: BusinessSettings['theme']['font']): Promise<string> {
  const known = shells.get(font)
  if (known) return known
  const making = makeShell(font)
  shells.set(font, making)
  making.catch(() => shells.delete(font))
  return making
}

async function makeShell(font: BusinessSettings['theme']['font']): Promise<string> {
  const faces = await faceRules({ font }, addressOfFile)
  return (
    '<!doctype html><html lang="ar" dir="rtl"><head><meta charset="utf-8">' +
    `<meta name="viewport" content="width=device-width,initial-scale=1"><style>${faces}${PRINT_BASE_CSS}` +
    'body{padding:8px 0}#kd{width:fit-content;margin:0 auto}</style></head><body><div id="kd"></div></body></html>'
  )
}

/** Pictures of stamps are named by their place in the list, and sent into the page apart. */
export function previewSheet(doc: PrintDoc, settings: BusinessSettings, asked: Paper) {
  const kind = kindOf(doc)
  const paper = kind.paperFor(asked, doc)
  const widthMm = contentWidthMm({ paper })
  const setting = { settings, paper, box: { paper }, k: textScaleOf(settings.docTextScale, paper) }
  const named = 'marks' in doc ? { ...doc, marks: doc.marks?.map(namedMark) } : doc
  return {
    html: markupOf(<div style={{ width: `${widthMm}mm` }}>{kind.draw(named as PrintDoc, setting)}</div>),
    widthPx: widthMm * PIXELS_PER_MM,
  }
}

const namedMark = <Mark extends object>(mark: Mark, at: number) => ({ ...mark, src: `kd-mark:${at}` })

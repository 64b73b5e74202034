/** The style rules that make a browser lay a document out in pages. */
import { roundTo } from '@/core/values/numbers'
import { isRoll, type PageBox, pageMarginsMm, pageSizeMm } from './paper'

/**
 * Colours are printed as they are, no row is cut in two, and every copy begins on a page of its own. A word that is
 * longer than its line, such as a link, is broken: its end would lie beside the paper.
 */
export const PRINT_BASE_CSS =
  'html,body{margin:0;padding:0;background:#fff;-webkit-print-color-adjust:exact;print-color-adjust:exact}' +
  'body{overflow-wrap:anywhere}' +
  'tr,[data-nobreak]{break-inside:avoid}.kd-copy+.kd-copy{break-before:page}'

const mm = (length: number) => `${roundTo(length, 2)}mm`

export function pageCss(box: PageBox): string {
  const { w, h } = pageSizeMm(box)
  const { top, right, bottom, left } = pageMarginsMm(box)
  const sides = top === bottom && right === left ? [top, right] : [top, right, bottom, left]
  const page = `@page{size:${mm(w)} ${mm(h)};margin:${sides.map(mm).join(' ')}}`

  const { running } = box
  if (!running || isRoll(box.paper) || box.stationery) return page
  const said = `${quoted(`${running.title} · صفحة `)} counter(page) ${quoted(' من ')} counter(pages)`
  return (
    `${page}@page{@bottom-center{content:${said};font-family:${running.font};font-size:8pt;color:#5d6b64;` +
    'direction:rtl}}@page:first{@bottom-center{content:none}}'
  )
}

/** A title is typed text, and must neither end the quotation nor the style block. */
function quoted(text: string): string {
  const escaped = text.replace(/[\\"<>\n\r]/g, (sign) => `\\${sign.charCodeAt(0).toString(16)} `)
  return `"${escaped}"`
}

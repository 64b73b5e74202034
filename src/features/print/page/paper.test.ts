/*
 * Checks the page rules as finished CSS text, and the measures behind them as numbers. One pad
 * with a small offset serves several cases, so its margins can be followed from the safe area to
 * the rule.
 */
import { pageCss } from './pageCss'
import { contentHeightMm, contentWidthMm, type PageBox, pageMarginsMm } from './paper'

const PAD: PageBox = {
  paper: 'a4',
  stationery: { safe: { top: 30, right: 15, bottom: 25, left: 15 }, offset: { x: 2, y: -1 } },
}

describe('a page', () => {
  // The pad's offset of 2 and -1 gives 30-1=29 above, 15-2=13 right, 25+1=26 below and 15+2=17
  // left.
  it.each<[string, PageBox, string]>([
    ['a sheet', { paper: 'a4' }, '@page{size:210mm 297mm;margin:14mm 12mm}'],
    ['a pad moved to the right and up', PAD, '@page{size:210mm 297mm;margin:29mm 13mm 26mm 17mm}'],
    ['a measured roll', { paper: '80mm', rollHeightMm: 350 }, '@page{size:80mm 350mm;margin:0mm 4mm}'],
  ])('has the rules of %s', (_, box, css) => {
    expect(pageCss(box)).toBe(css)
  })

  it('leaves the blank part of a pad to the document, and never a margin below 0', () => {
    // 210-17-13 is 180, and 297-29-26 is 242.
    expect([contentWidthMm(PAD), contentHeightMm(PAD)]).toEqual([180, 242])
    const pushed = { ...PAD, stationery: { ...PAD.stationery, offset: { x: 40, y: -40 } } }
    expect(pageMarginsMm(pushed)).toEqual({ top: 0, right: 0, bottom: 65, left: 55 })
  })

  it('is numbered under a title that can end neither its quotation nor the style block', () => {
    const css = pageCss({ paper: 'a5', running: { title: '"}</style>\n\\', font: 'serif' } })
    // The space after each code ends it, so that a letter behind it isn't read as another hex
    // digit.
    expect(css).toContain(
      'content:"\\22 }\\3c /style\\3e \\a \\5c  · صفحة " counter(page) " من " counter(pages)',
    )
    expect(pageCss({ ...PAD, running: { title: 'كشف', font: 'serif' } })).toBe(pageCss(PAD))
  })
})

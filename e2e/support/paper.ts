/** What the app sends to a printer, printed into a file and read back. Lengths are millimetres. */
import { expect, type Locator, type Page } from '@playwright/test'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'

export type PrintedText = {
  readonly text: string
  readonly left: number
  readonly right: number
  /** From the top of the page to the line that the text stands on. */
  readonly line: number
}

export type PrintedPage = {
  readonly width: number
  readonly height: number
  readonly texts: readonly PrintedText[]
}

const POINTS_PER_MM = 72 / 25.4

/** What goes to the browser's dialog. A roll is measured before, in a frame with pages of 2 mm. */
export function papersOf(page: Page): Locator {
  return page.locator('iframe[srcdoc][aria-hidden]:not([srcdoc*=" 2mm;margin:0mm "])')
}

/** The document in the browser's dialog, which no test can see. */
export async function printedHtml(page: Page): Promise<string> {
  const frame = papersOf(page)
  await expect(frame).toBeAttached()
  return (await frame.getAttribute('srcdoc')) ?? ''
}

/** Prints the document in that dialog. */
export async function printed(page: Page): Promise<PrintedPage[]> {
  return printedAs(page, await printedHtml(page))
}

/** Prints a page of HTML as a browser does, on the paper that it asks for. */
export async function printedAs(page: Page, html: string): Promise<PrintedPage[]> {
  const paper = await page.context().newPage()
  // Only a page of the site may load its faces.
  await paper.route('**/paper', (route) => route.fulfill({ contentType: 'text/html', body: html }))
  await paper.goto('/paper')
  await paper.evaluate(() => document.fonts.ready)
  const file = await paper.pdf({ preferCSSPageSize: true, printBackground: true })
  await paper.close()
  return pagesOf(file)
}

async function pagesOf(file: Buffer): Promise<PrintedPage[]> {
  const pdf = await getDocument({ data: new Uint8Array(file), verbosity: 0 }).promise
  const pages = Array.from({ length: pdf.numPages }, async (_, at): Promise<PrintedPage> => {
    const page = await pdf.getPage(at + 1)
    const [, , width = 0, height = 0] = page.view
    const { items } = await page.getTextContent()
    const texts = items.flatMap((item) => {
      if (!('str' in item) || !item.str.trim()) return []
      const [, , , , x = 0, y = 0] = item.transform
      return {
        text: item.str,
        left: x / POINTS_PER_MM,
        right: (x + item.width) / POINTS_PER_MM,
        line: (height - y) / POINTS_PER_MM,
      }
    })
    return { width: width / POINTS_PER_MM, height: height / POINTS_PER_MM, texts }
  })
  return Promise.all(pages)
}

/** Nothing reaches past the edge of its page. */
export function expectWithinPaper(pages: readonly PrintedPage[]): void {
  for (const { width, height, texts } of pages) {
    expect(texts.length, 'texts on the page').toBeGreaterThan(0)
    expect(texts.filter(({ left, right, line }) => left < 0 || right > width || line > height)).toEqual([])
  }
}

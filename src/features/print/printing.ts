/** Where a job reaches the printer or becomes a file. One at a time, in the order asked for. */
import {
  addressOfFile,
  countProbePages,
  PROBE_MM,
  type PrintablePage,
  printPage,
  sharePage,
} from '@/platform/device/paper'
import { kindOf, printTitle } from './documents'
import { pageCss } from './page/pageCss'
import { isRoll, PAPER_MM, pageSizeMm, ROLL_MEASURE_MM, type RollPaper } from './page/paper'
import { buildPrintHtml, withPageCss } from './page/printHtml'
import { goesOntoPad, type PrintJob, resolvePrint } from './resolvePrint'

export type PrintOutcome =
  /** "opened": the dialog is there, and nobody tells whether it was used. */
  | { readonly kind: 'printed' | 'opened'; readonly onPad?: boolean }
  /** The user closed the dialog. */
  | { readonly kind: 'cancelled' }
  | { readonly kind: 'failed'; readonly reason: string }
  /** The books refused something that the document needed, such as its number. */
  | { readonly kind: 'refused'; readonly sentence: string }

/** For a roll that can't be measured. */
const FALLBACK_ROLL_MM: Readonly<Record<RollPaper, number>> = { '80mm': 282, '58mm': 388 }

const DISMISSED = /PrintIncomplete|did not complete|cancell?ed|dismiss/i

/** Each waits for the one before, whatever became of it. */
let lastJob: Promise<unknown> = Promise.resolve()

function inLine<Result>(work: () => Promise<Result>): Promise<Result> {
  const job = lastJob.then(work)
  lastJob = job.catch(() => undefined)
  return job
}

const addresses = new Map<number, Promise<string>>()

/** A face is read once. One that could not be read is tried again by the next job. */
function addressOfFace(file: number): Promise<string> {
  const known = addresses.get(file)
  if (known) return known
  const reading = addressOfFile(file)
  addresses.set(file, reading)
  reading.catch(() => addresses.delete(file))
  return reading
}

async function printablePage(job: PrintJob): Promise<PrintablePage> {
  const { box } = resolvePrint(job)
  const html = await buildPrintHtml(job, { addressOfFace })
  const { paper } = box
  if (!isRoll(paper)) {
    const { w, h } = pageSizeMm(box)
    return { html, widthMm: w, heightMm: h, isRoll: false }
  }
  const rollHeightMm = await rollHeightOf(html, paper)
  const page = withPageCss(html, pageCss({ ...box, rollHeightMm }))
  return { html: page, widthMm: PAPER_MM[paper].w, heightMm: rollHeightMm, isRoll: true }
}

async function rollHeightOf(html: string, paper: RollPaper): Promise<number> {
  try {
    const probe = withPageCss(html, pageCss({ paper, rollHeightMm: PROBE_MM }))
    const pages = await countProbePages(probe, PAPER_MM[paper].w)
    if (pages > 0) return Math.min((pages + 1) * PROBE_MM, ROLL_MEASURE_MM)
  } catch (error) {
    console.warn('roll height', error)
  }
  return FALLBACK_ROLL_MM[paper]
}

/** Never fails: what went wrong is part of the outcome. */
export function printJobNative(job: PrintJob): Promise<PrintOutcome> {
  return inLine(async (): Promise<PrintOutcome> => {
    try {
      const printed: PrintJob = { ...job, target: 'printer' }
      return { kind: await printPage(await printablePage(printed)), onPad: goesOntoPad(printed) }
    } catch (error) {
      const said = error instanceof Error ? `${error.name} ${error.message}` : String(error)
      if (DISMISSED.test(said)) return { kind: 'cancelled' }
      console.warn('print', error)
      return { kind: 'failed', reason: error instanceof Error ? error.message : said }
    }
  })
}

/** As one copy, and never for pre-printed paper. */
export function shareJobNative(job: PrintJob, dialogTitle = 'مشاركة المستند'): Promise<void> {
  return inLine(async () => {
    const page = await printablePage({ ...job, copies: 1, target: 'pdf' })
    await sharePage(page, pdfName(job), dialogTitle)
  })
}

export function pdfName({ doc, settings }: Pick<PrintJob, 'doc' | 'settings'>): string {
  const { fileName } = kindOf(doc)
  if (fileName) return fileName(doc)
  const name = printTitle(doc, settings)
    .trim()
    .replace(/\s+/g, '-')
    .replace(/[\\/:*?"<>|]/g, '')
  return `${name || 'مستند'}.pdf`
}

/** One whole page of HTML for a job: its faces, its page rules and its document, as often as there are copies. */
import type { ReactNode } from 'react'

import { kindOf, printTitle } from '@/features/print/documents'
import { type PrintJob, type ResolvedPrint, resolvePrint } from '@/features/print/resolvePrint'
import { faceRules } from './faceFiles'
import { markupOf } from './markup'
import { PRINT_BASE_CSS, pageCss } from './pageCss'
import { contentHeightMm, isRoll, ROLL_MEASURE_MM } from './paper'
import { shareLooks } from './sharedLooks'

type PageOptions = {
  /** Without it, a roll is laid out at its greatest height, to be measured. */
  readonly rollHeightMm?: number
  readonly addressOfFace: (file: number) => Promise<string>
}

const PAGE_RULES = /<style id="kd-page">[^<]*<\/style>/

const pageRules = (css: string) => `<style id="kd-page">${css}</style>`

export async function buildPrintHtml(job: PrintJob, options: PageOptions): Promise<string> {
  const resolved = resolvePrint(job, options.rollHeightMm)
  const faces = await faceRules(job.settings.theme, options.addressOfFace)
  const title = markupOf(<title>{printTitle(job.doc, job.settings)}</title>)
  const { markup, css } = shareLooks(markupOf(<PrintDocument job={job} resolved={resolved} />))
  return (
    '<!doctype html><html lang="ar" dir="rtl"><head><meta charset="utf-8">' +
    `<meta name="viewport" content="width=device-width,initial-scale=1">${title}<style>${faces}</style>` +
    `${pageRules(pageCss({ rollHeightMm: ROLL_MEASURE_MM, ...resolved.box }))}<style>${PRINT_BASE_CSS}${css}</style>` +
    `</head><body>${markup}</body></html>`
  )
}

/** The same page under other page rules. */
export function withPageCss(html: string, css: string): string {
  if (!PAGE_RULES.test(html)) throw new Error('not a print document: no kd-page block')
  // As a function: in a replacement text, "$" has a meaning of its own.
  return html.replace(PAGE_RULES, () => pageRules(css))
}

export function PrintDocument({ job, resolved }: { job: PrintJob; resolved: ResolvedPrint }): ReactNode {
  const { doc, settings, copies } = job
  const { box, pad, labels, k } = resolved
  const { paper } = box
  const setting = {
    settings,
    paper,
    box,
    k,
    stationery: pad,
    pageMm: isRoll(paper) ? undefined : contentHeightMm(box),
  }
  return Array.from({ length: copies }, (_, copy) => (
    <div key={String(copy)} className="kd-copy" data-copy={copy}>
      {kindOf(doc).draw(doc, { ...setting, copyLabel: labels[copy] })}
    </div>
  ))
}

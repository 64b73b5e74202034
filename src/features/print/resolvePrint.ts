/** A document on its way to paper, and what is settled before anything is drawn. */
import { type Paper, type PaperPad, textScaleOf } from '@/core/settings/documentDesign'
import { padReady } from '@/core/settings/pads'
import type { BusinessSettings } from '@/core/settings/settings'
import { copyLabels, kindOf, type PrintDoc, printTitle } from './documents'
import { fontStackFor } from './page/documentFaces'
import { isRoll, type PageBox } from './page/paper'

export type PrintJob = {
  readonly doc: PrintDoc
  readonly settings: BusinessSettings
  /** The one asked for. The kind of document may want another. */
  readonly paper: Paper
  readonly copies: 1 | 2
  /** In place of the business's own. */
  readonly textScale?: number
  readonly target: 'printer' | 'pdf'
  /** False leaves the pre-printed pad alone, even when one is ready. */
  readonly stationery?: false
}

export type ResolvedPrint = {
  readonly box: PageBox
  readonly pad?: PaperPad
  /** Of the first and the second copy. */
  readonly labels: readonly [string?, string?]
  readonly k: number
}

/** `rollHeightMm` counts for rolls alone, once they are measured. */
export function resolvePrint(job: PrintJob, rollHeightMm?: number): ResolvedPrint {
  const { doc, settings, copies } = job
  const paper = kindOf(doc).paperFor(job.paper, doc)
  const pad = padFor(job, paper)
  const isNumbered = kindOf(doc).isNumbered && !isRoll(paper) && !pad && copies === 1
  return {
    box: {
      paper,
      ...(isRoll(paper) && rollHeightMm !== undefined && { rollHeightMm }),
      ...(pad && { stationery: { safe: pad.safe, offset: pad.offset } }),
      ...(isNumbered && {
        running: { title: printTitle(doc, settings), font: fontStackFor(settings.theme.font) },
      }),
    },
    ...(pad && { pad }),
    labels: copies === 2 && settings.copyLabels !== false ? copyLabels(doc) : [],
    k: textScaleOf(job.textScale ?? settings.docTextScale, paper),
  }
}

/** Without the letterhead, as the paper bears one. A page that tries a pad is none of the business's documents. */
export function goesOntoPad(job: PrintJob): boolean {
  return !kindOf(job.doc).triesPad && resolvePrint(job).pad !== undefined
}

/** A file is never meant for pre-printed paper. */
function padFor({ doc, settings, target, stationery }: PrintJob, paper: Paper): PaperPad | undefined {
  if (target !== 'printer' || isRoll(paper)) return undefined
  const pad = settings.stationery?.[paper]
  if (kindOf(doc).triesPad) return pad?.safe && pad
  return stationery !== false && padReady(pad) ? pad : undefined
}

import { NO_ROWS } from '@/core/records/lists'
import type { StampRecord } from '@/core/settings/stamp'
import { getData } from '@/store/state/snapshot'
import { loadAsset } from '@/store/webService/assets'
import type { PrintMark } from './document'
import type { PrintJob } from './resolvePrint'

/** No paper waits longer for a stamp. */
const LONGEST_WAIT_MS = 2500

const SIGNED: readonly PrintJob['doc']['kind'][] = ['invoice', 'voucher', 'closing', 'subclaim', 'lease']

/** The document with the business's stamp and signature, unless it has its own, or wants none. */
export async function withMarks(job: PrintJob | undefined): Promise<PrintJob | undefined> {
  if (!job?.settings.showStamp || !SIGNED.includes(job.doc.kind)) return job
  if ('marks' in job.doc && job.doc.marks) return job
  return { ...job, doc: { ...job.doc, marks: await documentMarks() } as PrintJob['doc'] }
}

async function documentMarks(): Promise<readonly PrintMark[]> {
  const stamps = getData().stamps ?? NO_ROWS
  const defaults = (['stamp', 'signature'] as const).flatMap(
    (kind) => stamps.find((stamp) => stamp.kind === kind && stamp.isDefault) ?? [],
  )
  return (await Promise.all(defaults.map(markOf))).flat()
}

/** None where its picture does not come in time. */
async function markOf({ assetId, placement, scale, kind }: StampRecord): Promise<PrintMark[]> {
  const tooLate = new Promise<undefined>((resolve) => setTimeout(resolve, LONGEST_WAIT_MS))
  const src = await Promise.race([loadAsset(assetId), tooLate])
  return src ? [{ src, placement, scale, kind }] : []
}

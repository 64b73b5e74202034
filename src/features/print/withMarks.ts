/** The business's stamp and signature, on their way to paper. */
import { defaultStamps, type StampRecord } from '@/core/settings/stamp'
import { answerWithin } from '@/platform/device/answerWithin'
import { getData } from '@/store/state/snapshot'
import { useStamps } from '@/store/views/lists'
import { useRecordImage } from '@/store/views/recordImages'
import { loadAsset } from '@/store/webService/assets'
import type { PrintMark } from './document'
import type { PrintJob } from './resolvePrint'

/** No paper waits longer for a stamp. */
const LONGEST_WAIT_MS = 2500

const SIGNED: readonly PrintJob['doc']['kind'][] = [
  'invoice',
  'invoices',
  'voucher',
  'closing',
  'subclaim',
  'lease',
]

/** The document with the business's stamp and signature, unless it has its own, or wants none. */
export async function withMarks(job: PrintJob | undefined): Promise<PrintJob | undefined> {
  if (!job?.settings.showStamp || !SIGNED.includes(job.doc.kind)) return job
  if ('marks' in job.doc && job.doc.marks) return job
  return { ...job, doc: { ...job.doc, marks: await documentMarks() } as PrintJob['doc'] }
}

async function documentMarks(): Promise<readonly PrintMark[]> {
  return (await Promise.all(defaultStamps(getData().stamps).map(markOf))).flat()
}

/** None where its picture does not come in time. */
async function markOf(stamp: StampRecord): Promise<PrintMark[]> {
  return markWith(stamp, await answerWithin(LONGEST_WAIT_MS, loadAsset(stamp.assetId)))
}

export function markWith(
  { placement, scale, kind }: Pick<StampRecord, 'placement' | 'scale' | 'kind'>,
  src: string | undefined,
): PrintMark[] {
  return src ? [{ src, placement, scale, kind }] : []
}

/** The same for a preview: each appears once its picture is there. */
export function useDocumentMarks(): readonly PrintMark[] {
  const [first, second] = defaultStamps(useStamps())
  const pictures = [useRecordImage(first?.assetId), useRecordImage(second?.assetId)]
  return [first, second].flatMap((stamp, at) => (stamp ? markWith(stamp, pictures[at]) : []))
}

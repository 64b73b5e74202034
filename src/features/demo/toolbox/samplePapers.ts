/*
 * Makes up to three attachment records that point at the first sale, the first customer and the
 * first purchase of the books it is given. Each paper is first written in a short form, with an
 * age in days and references that may be undefined, and one last pass turns the survivors into
 * full records. Books without one of those records simply get fewer papers.
 */
import { DOC_TYPES } from '@/core/attachments/fileTypes'
import type { Books } from '@/core/books'
import { type Attachment, docRef, type RecordRef } from '@/core/records/attachment'
import { DAY_MS, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { OFFICE } from './stamps'

/**
 * Neither of the two added fields is stored as it stands: the age becomes `createdAt`, and the
 * holes in `refs` are dropped.
 */
type Paper = Pick<Attachment, 'id' | 'name' | 'mime' | 'kind' | 'size' | 'path' | 'source'> & {
  readonly daysAgo: number
  readonly refs: readonly (RecordRef | undefined)[]
}

/** What hangs on the first records of a demo's books. There are no bytes behind it. */
export function samplePapers({ invoices, customers, purchases }: Books): Attachment[] {
  const sale = invoices?.find(({ type }) => type === 'sale')
  const customer = customers?.[0]
  const purchase = purchases?.[0]
  // A missing record makes its entry undefined, which the filter below takes out.
  const papers: readonly (Paper | undefined)[] = [
    sale && {
      id: 'demo-doc-receipt',
      name: 'إيصال الاستلام.jpg',
      ...DOC_TYPES.jpg,
      size: 284_000,
      path: 'demo/receipt.jpg',
      source: 'camera',
      daysAgo: 1,
      refs: [docRef('invoice', sale.id), sale.customerId ? docRef('customer', sale.customerId) : undefined],
    },
    customer && {
      id: 'demo-doc-contract',
      name: 'عقد التوريد.pdf',
      ...DOC_TYPES.pdf,
      size: 1_240_000,
      path: 'demo/contract.pdf',
      source: 'upload',
      daysAgo: 6,
      refs: [docRef('customer', customer.id)],
    },
    purchase && {
      id: 'demo-doc-prices',
      name: 'قائمة أسعار المورد.xlsx',
      ...DOC_TYPES.xlsx,
      size: 48_000,
      path: 'demo/prices.xlsx',
      source: 'upload',
      daysAgo: 12,
      refs: [
        docRef('purchase', purchase.id),
        purchase.supplierId ? docRef('supplier', purchase.supplierId) : undefined,
      ],
    },
  ]
  // The age is counted back from the moment of the call, so `daysAgo: 6` is always six days old.
  return papers
    .filter((paper) => paper !== undefined)
    .map(({ daysAgo, refs, ...file }) => ({
      ...file,
      ...OFFICE,
      refs: refs.filter((ref) => ref !== undefined),
      sha256: 'demo',
      status: 'ready',
      createdAt: isoTime(now() - daysAgo * DAY_MS),
    }))
}

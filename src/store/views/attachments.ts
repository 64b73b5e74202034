/** The files attached to records, as far as the acting person may see them. */
import { byNewest, canSeeDocument, documentsFor, MOST_REFS } from '@/core/attachments/references'
import { refWords, resolveRef, type ScreenRef } from '@/core/attachments/resolveRef'
import { type Attachment, docRef, type RecordRef } from '@/core/records/attachment'
import { groupedByEach, NO_ROWS } from '@/core/records/lists'
import type { CapabilitySet } from '@/core/team/capabilities'
import { useCapabilities } from '@/store/team/capabilities'
import { sharedView, viewHook } from './view'

const documentsByRef = groupedByEach(({ refs }: Attachment) => refs)

const seen = sharedView(({ documents }, can: CapabilitySet): readonly Attachment[] | undefined =>
  documents?.filter((document) => canSeeDocument(document, can)).sort(byNewest),
)

const useSeen = viewHook(seen)

const useSeenOf = viewHook(
  ({ documents }, can: CapabilitySet, ref: RecordRef): readonly Attachment[] | undefined =>
    documents &&
    documentsFor(documentsByRef(documents).get(ref) ?? NO_ROWS, ref).filter((document) =>
      canSeeDocument(document, can),
    ),
)

const useCountOf = viewHook(
  ({ documents }, can: CapabilitySet, ref: RecordRef): number =>
    documentsByRef(documents)
      .get(ref)
      ?.filter((document) => canSeeDocument(document, can)).length ?? 0,
)

/** The newest first. */
export function useAllDocuments(): readonly Attachment[] | undefined {
  return useSeen(useCapabilities())
}

/** Those of one record, the newest first. */
export function useAttachments(ref: RecordRef): readonly Attachment[] | undefined {
  return useSeenOf(useCapabilities(), ref)
}

/** How many one record has. A row draws itself anew only when its own number changes. */
export function useAttachmentCount(ref: RecordRef): number {
  return useCountOf(useCapabilities(), ref)
}

/** The payments on a voucher, also those that are credit by now; of many, the first ones. */
export const useVoucherRefs = viewHook(
  (
    { payments = NO_ROWS, entries = NO_ROWS },
    kind: string | undefined,
    id: string | undefined,
  ): readonly RecordRef[] => {
    if (!id) return NO_ROWS
    if (kind !== 'group') return [docRef(kind === 'expense' ? 'expense' : 'payment', id)]
    const paid = [...payments, ...entries.filter(({ wasPayment }) => wasPayment)]
    const together = paid.filter(({ groupId }) => groupId === id)
    return together.slice(0, MOST_REFS).map((payment) => docRef('payment', payment.id))
  },
)

/** What the records of a document are called, and where they open. */
export const useResolvedRefs = viewHook((books, refs: readonly string[]): readonly ScreenRef[] =>
  refs.map((ref) => resolveRef(ref, books)),
)

/** The texts by which a search finds each document, besides its own name and note. */
export const useDocumentWords = viewHook(
  (books): ReadonlyMap<string, readonly string[]> =>
    new Map(
      (books.documents ?? NO_ROWS).map((document) => [
        document.id,
        refWords(document, (ref) => resolveRef(ref, books)),
      ]),
    ),
)

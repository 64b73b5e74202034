import { discardFilesOf } from '@/books/attachments/openDocument'
import { docRef } from '@/core/records/attachment'
import type { RecordId } from '@/core/records/record'
import { useAttachmentCount } from '@/store/views/attachments'
import type { NewFiles } from '@/ui/forms/useKeptForm'

/** `id` is that of the record, which a new one has from the start. A stored one keeps its files whatever happens. */
export function useNewFiles(
  kind: Parameters<typeof discardFilesOf>[0],
  id: RecordId,
  isNew: boolean,
): NewFiles {
  return {
    hasNewFiles: useAttachmentCount(docRef(kind, id)) > 0 && isNew,
    discard: (givenUp = id) => {
      if (isNew) void discardFilesOf(kind, givenUp)
    },
  }
}

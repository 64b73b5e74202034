/** Complete records of this folder, for tests that state only the fields they are about. */
import type { Attachment } from '@/core/records/attachment'

export function anAttachment(fields: Partial<Attachment> = {}): Attachment {
  return {
    id: 'attachment-1',
    name: 'إيصال.jpg',
    mime: 'image/jpeg',
    size: 1_024,
    kind: 'image',
    sha256: '',
    path: '',
    refs: [],
    source: 'camera',
    status: 'pending',
    ...fields,
  }
}

/** The attachment behind a card of the assistant, and what a card says where its document can't be had. */
import { DocumentError } from '@/core/attachments/documentErrors'
import { canSeeDocument } from '@/core/attachments/references'
import type { Attachment, DocumentErrorCode } from '@/core/records/attachment'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { CapabilitySet } from '@/core/team/capabilities'
import { getData } from '@/store/state/snapshot'

/** On a card nothing is attached or uploaded, which is what the usual sentences are about. */
const CARD_ERRORS = new Map<DocumentErrorCode, string>([
  ['server', 'تعذّر تجهيز الملف. حاول مجددًا.'],
  ['offline', 'تعذّر الوصول للملف الآن. تأكد من الاتصال ثم حاول مجددًا.'],
  ['not_found', 'لم يعد هذا الملف موجودًا. ربما حُذف.'],
])

export function storedDocumentOf({ id = '' }: { readonly id?: RecordId }, can: CapabilitySet): Attachment {
  const document = byId(getData().documents).get(id)
  if (!document) throw new DocumentError('not_found')
  if (!canSeeDocument(document, can)) throw new DocumentError('forbidden')
  return document
}

/** A sentence of its own stays. */
export function asCardError(error: unknown): unknown {
  if (!(error instanceof DocumentError) || error.sentence) return error
  const sentence = CARD_ERRORS.get(error.reason)
  return sentence ? new DocumentError(error.reason, sentence) : error
}

import { documentLink } from '@/books/attachments/documentService'
import type { Attachment } from '@/core/records/attachment'
import { wantsLink } from '@/features/share/wantsLink'
import { showAlert } from '@/platform/device/alerts'
import { shareText } from '@/platform/device/share'

/** One message with the name and the link of each. One link that fails stops them all. False when he backs out. */
export async function sendLinks(documents: readonly Attachment[]): Promise<boolean> {
  if (!(await wantsLink())) return false
  const links = await Promise.all(documents.map(documentLink))
  const blocks = documents.map(({ name }, place) => `${name}\n${links[place]?.url}`)
  const outcome = await shareText(blocks.join('\n\n'))
  if (outcome === 'copied') {
    const title = documents.length === 1 ? 'نُسخ الرابط' : 'نُسخت الروابط'
    showAlert({ title, message: 'الصقها في رسالة إلى من تريد.' })
  }
  return true
}

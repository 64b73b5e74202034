/*
 * Holds the state behind the tag sheet and writes its changes to the books. Counts are derived
 * from the loaded documents, and toggle uses them to choose between adding and removing. Errors
 * from either write end in an alert.
 */
import { useRef, useState } from 'react'

import { setInvoicesTag } from '@/books/sales/marks'
import { saleTagNamed } from '@/books/sales/saleTagNamed'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { cleanTagName, tagUses } from '@/core/sales/saleTags'
import { useInvoicesById } from '@/store/views/invoices'
import { haptic } from '@/ui/motion/haptic'
import { alertRefusal } from '@/ui/notices/refusals'

/** Putting tags on some documents and taking them off. A document that leaves the books drops out. */
export function useTagging(invoiceIds: readonly RecordId[]) {
  const documents = useInvoicesById(invoiceIds) ?? NO_ROWS
  const [typedName, setTypedName] = useState('')
  // A ref changes at once, without waiting for a render, so a second tap during the write is
  // dropped.
  const isToggling = useRef(false)

  const carriers = tagUses(documents)
  const carriersOf = (tagId: RecordId) => carriers.get(tagId) ?? 0

  async function toggle(tagId: RecordId) {
    if (isToggling.current) return
    isToggling.current = true
    haptic.toggle()
    try {
      // With 2 of 3 carrying the tag, 2 < 3 puts it on all; at 3 of 3 it comes off.
      await setInvoicesTag(invoiceIds, tagId, carriersOf(tagId) < documents.length)
    } catch (error) {
      alertRefusal(error)
    } finally {
      isToggling.current = false
    }
  }

  async function create(text: string, color?: string) {
    const name = cleanTagName(text)
    if (!name) return
    try {
      const tag = await saleTagNamed(name, color)
      setTypedName('')
      await setInvoicesTag(invoiceIds, tag.id, true)
    } catch (error) {
      alertRefusal(error)
    }
  }

  return { documents, carriersOf, typedName, setTypedName, toggle, create }
}

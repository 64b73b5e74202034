import { useEffect, useState } from 'react'

import { restoreInvoice } from '@/books/sales/deleteInvoice'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { takeDeletedInvoice } from '@/features/sales/rows/deletedInvoice'
import { showAlert } from '@/platform/device/alerts'
import { storedRow } from '@/store/state/snapshot'
import { alertRefusal } from '@/ui/notices/refusals'
import { usePageFocusSource } from '@/ui/page/pageNavigation'

/**
 * The deletion that the undo bar offers to take back: one made on this page, or one that another left for it.
 * It is dropped when the page is left, and when another bar takes its place.
 */
export function useHeldDeletion(isPlaceTaken: boolean) {
  const [held, hold] = useState<DeletedInvoice>()
  const focus = usePageFocusSource()

  // A tab stays mounted behind the other pages, so it looks each time that it comes to the front.
  useEffect(() => {
    const look = () => {
      if (isPlaceTaken || !focus.get()) return hold(undefined)
      const left = takeDeletedInvoice()
      if (left && !storedRow('invoices', left.invoice.id)) hold(left)
    }
    look()
    return focus.subscribe(look)
  }, [focus, isPlaceTaken])

  async function undo() {
    if (!held) return
    try {
      const { leftOut } = await restoreInvoice(held)
      hold((now) => (now === held ? undefined : now))
      if (leftOut.length > 0) showAlert({ title: 'عاد المستند دون بعض دفعاته', message: leftOut.join('\n') })
    } catch (error) {
      alertRefusal(error, 'تعذّر التراجع')
    }
  }

  return { held, hold, undo, drop: () => hold(undefined) }
}

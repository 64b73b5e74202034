/** What the page of one document holds while it is open: its head card, its open sheet, and the action under way. */
import { router } from 'expo-router'
import { useRef, useState } from 'react'

import { asksForDevices, convertQuote } from '@/books/sales/copyInvoice'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { stashDeletedInvoice } from '@/features/sales/rows/deletedInvoice'
import { editorFrom, madeHref } from '@/features/sales/rows/invoiceCommands'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { useActingRole } from '@/store/team/capabilities'
import { refusalText } from '@/ui/notices/refusals'

/** The address's parameters. Anybody can type them. */
export type InvoiceParams = { readonly saved?: string; readonly collect?: string; readonly cancel?: string }

export type PageSheetName = 'collect' | 'void'

/** The last thing that was done, confirmed at the head of the page. */
export type HeadCard =
  | { readonly kind: 'saved'; readonly edited: boolean; readonly isMade: boolean }
  | { readonly kind: 'paid'; readonly paymentId: RecordId }
  | { readonly kind: 'voided'; readonly returnId: RecordId }

/** The sheet that the address asks for opens only if the page offers it to this user. That is decided once. */
export function useOpenSheet(invoice: DueInvoice, { collect, cancel }: InvoiceParams) {
  const { menu } = useInvoiceActions()(invoice)
  const isOffered = (name: PageSheetName) => menu?.some(({ key }) => key === name)
  const { roleKnown } = useActingRole()
  const [isDecided, setDecided] = useState(false)
  const [sheet, setSheet] = useState<PageSheetName>()
  if (roleKnown && !isDecided) {
    setDecided(true)
    if (collect === '1' && isOffered('collect')) setSheet('collect')
    else if (cancel === '1' && isOffered('void')) setSheet('void')
  }
  return [sheet, setSheet] as const
}

export type LongActions = ReturnType<typeof useLongActions>

/** Both leave the page when they succeed, so it stays busy until it is gone. */
export function useLongActions(id: RecordId) {
  const [busy, setBusy] = useState<'convert' | 'delete'>()
  const [error, setError] = useState<string>()
  const isRunning = useRef(false)

  async function run(action: typeof busy, fallback: string, leaves: () => Promise<boolean>) {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(action)
    setError(undefined)
    try {
      if (await leaves()) return
    } catch (failure) {
      setError(refusalText(failure, fallback))
    }
    isRunning.current = false
    setBusy(undefined)
  }

  const convert = () =>
    run('convert', 'تعذّر التحويل. حاول مجددًا.', async () => {
      if (asksForDevices(id)) {
        router.replace(editorFrom(id))
        return true
      }
      const saleId = await convertQuote(id)
      if (saleId) router.replace(madeHref(saleId))
      return Boolean(saleId)
    })

  const remove = () =>
    run('delete', 'تعذّر الحذف. حاول مجددًا.', async () => {
      const deletion = await deleteInvoice(id)
      if (deletion) stashDeletedInvoice(deletion)
      router.dismissTo('/invoices')
      return true
    })

  return { busy, error, convert, remove }
}

import { router } from 'expo-router'
import { useEffect, useState } from 'react'

import { inUnitsNow, sellsDevices } from '@/books/sales/copyInvoice'
import { getInvoice } from '@/books/sales/findInvoices'
import { getPaymentsFor } from '@/books/sales/paymentsOf'
import { takenOff } from '@/core/parties/remaining'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { sumPayments } from '@/core/sales/payment'
import { unitSinceOf } from '@/core/stock/recounts'
import { paidFromAccount } from '@/core/trash/stayingMoney'
import { isoDay } from '@/core/values/days'
import { getData, storedRow, useData } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'
import { formOf, type InvoiceForm, newForm, saleFormFrom, withUsualPayment } from './invoiceForm'

/** The parameters of the editor's address. With `id` it changes that document, and the others are not read. */
export type EditorAddress = {
  readonly id?: string
  readonly type?: string
  readonly order?: string
  readonly customerId?: string
  readonly customerName?: string
  readonly projectId?: string
  /** A new sale begins with the goods and terms of this document. */
  readonly from?: string
}

/** The form as the editor opens with it. Absent while it loads, null when there is no such document. */
export function useOpeningForm(address: EditorAddress): InvoiceForm | null | undefined {
  const { id, customerId, from } = address
  // A link may open the editor before the books. Their decimals decide how every typed amount is read.
  const canOpen = useData(({ settings, customers, invoices, payments, entries, stockMoves }) => {
    if (id || from) return Boolean(settings && invoices && payments && entries && (id || stockMoves))
    return Boolean(settings && (!customerId || (customers && invoices)))
  })
  const [form, setForm] = useState<InvoiceForm | null>()
  if (canOpen && !id && !form) setForm(blankFormFor(address))

  const isWaiting = form === undefined
  useEffect(() => {
    if (!canOpen || !id || !isWaiting) return
    let isOpen = true
    readSaved(id).then(({ invoice, paid, settled }) => {
      if (!isOpen) return
      if (invoice?.type === 'return') router.replace({ pathname: '/invoice/[id]', params: { id } })
      else setForm(invoice ? formOf(invoice, paid, settingsNow(), settled) : null)
    })
    return () => {
      isOpen = false
    }
  }, [canOpen, id, isWaiting])

  return form
}

async function readSaved(id: RecordId) {
  const invoice = await getInvoice(id)
  const payments = invoice ? await getPaymentsFor(id) : NO_ROWS
  const paid = sumPayments(payments)
  const off = takenOff(getData(), id)
  const isCovered =
    paid > 0 &&
    paid >= (invoice?.total ?? 0) - off.takenBack &&
    payments.every(({ fromBalance }) => fromBalance)
  const fromAccount = invoice ? paidFromAccount(getData(), invoice) : NO_ROWS
  return { invoice, paid, settled: { ...off, isCovered, fromAccount } }
}

function blankFormFor(address: EditorAddress): InvoiceForm {
  const { type, order, customerId, customerName = '', projectId, from = '' } = address
  const model = storedRow('invoices', from)
  if (model && model.type !== 'return') {
    const his = storedRow('customers', model.customerId ?? '')
    const terms = { today: isoDay(), customer: his, sellsDevices }
    const form = saleFormFrom(inUnitsNow(model), settingsNow(), terms)
    // From here on its goods are like those that are chosen now: their unit may change while the form is open.
    const unitSince = (productId = '') => unitSinceOf(productId, getData().stockMoves) ?? ''
    return { ...form, lines: form.lines.map((line) => ({ ...line, unitSince: unitSince(line.productId) })) }
  }
  const customer = customerId ? storedRow('customers', customerId) : undefined
  const form = newForm(
    {
      type: type === 'quote' ? 'quote' : 'sale',
      salesOrder: order === '1',
      choice: { name: customer?.name ?? customerName, customer },
      projectId,
      today: isoDay(),
    },
    settingsNow(),
  )
  return form.paymentType === 'cash' ? withUsualPayment({ ...form, isPaidAsUsual: true }) : form
}

/** Every list of sales documents gives its rows the same title, tap, menu and swipes. */
import { router } from 'expo-router'
import { useMemo } from 'react'

import { customerNow } from '@/books/parties/customers'
import { buildReminderText, type ReminderSettings } from '@/core/messaging/reminderText'
import { whatsappLink } from '@/core/messaging/whatsappLink'
import { perRecord } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { customerLabel, documentName } from '@/core/sales/invoice'
import { whatsappTarget } from '@/core/sales/partyDetails'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { openLink } from '@/platform/device/links'
import { storedRow } from '@/store/state/snapshot'
import { useActingUid, useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { preview } from '@/ui/rows/RecordPreview'
import { deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { askToDeleteInvoice, invoiceHref, openCopyOf, sendPaper } from './invoiceCommands'
import { invoicePreview } from './invoicePreview'
import { type InvoiceActionKey, type ListUser, offeredActions } from './offeredActions'

type ListHandlers = {
  /** Opens the list's tag sheet. Without it no tag action is offered. */
  readonly onTag?: (ids: readonly RecordId[]) => void
  /** The list keeps the deletion for its own undo bar. */
  readonly onDeleted?: (deletion: DeletedInvoice) => void
}

/** While the handlers stay the same, an unchanged document gets the same record, and its row is not drawn again. */
export function useInvoiceActions({
  onTag,
  onDeleted,
}: ListHandlers = {}): (invoice: DueInvoice) => RowRecord {
  // Rights, day and settings are read once for the whole list and shared by its rows, so the row
  // records need no hooks of their own.
  const can = useCapabilities()
  const uid = useActingUid()
  const isViewing = useViewAs() !== null
  const today = useCurrentDay()
  const decimals = useSetting('decimals')
  const currencySymbol = useSetting('currencySymbol')
  const merchantName = useSetting('merchantName')

  // Each value used inside must be among the dependencies, or rows would keep old rights, formats
  // or handlers. A handler written inline by the list is new on each render and would discard
  // every remembered record, so lists should pass stable ones.
  return useMemo(() => {
    const actor = { can, uid, isViewing, today, hasTagSheet: Boolean(onTag) }
    const settings = { decimals, currencySymbol, merchantName }
    return perRecord((invoice: DueInvoice) => recordOf(invoice, actor, settings, { onTag, onDeleted }))
  }, [can, uid, isViewing, today, decimals, currencySymbol, merchantName, onTag, onDeleted])
}

/**
 * Builds the full table of actions first, then lets `offeredActions` choose the keys for each
 * place. One action can so stand in both the menu and a swipe with the same label and effect.
 */
function recordOf(
  invoice: DueInvoice,
  actor: ListUser,
  settings: ReminderSettings,
  handlers: ListHandlers,
): RowRecord {
  const actions = actionsOn(invoice, settings, handlers)
  const { menu, leading, trailing } = offeredActions(invoice, actor)
  // The key is added from the lookup itself, so it cannot differ from the entry it was taken from.
  const actionOf = (key: InvoiceActionKey): RowAction => ({ ...actions[key], key })
  return {
    title: `${documentName(invoice)} · ${customerLabel(invoice)}`,
    href: invoiceHref(invoice.id),
    menu: menu.map(actionOf),
    leading: leading.map(actionOf),
    trailing: trailing.map(actionOf),
    ...preview(invoicePreview(invoice, settings)),
  }
}

/**
 * Says what each action is called and does, without asking whether it is allowed; that choice
 * belongs to `offeredActions`. The Record type demands an entry for every key, so a key added
 * there does not compile until it has one here.
 */
function actionsOn(
  invoice: DueInvoice,
  settings: ReminderSettings,
  { onTag, onDeleted }: ListHandlers,
): Record<InvoiceActionKey, Omit<RowAction, 'key'>> {
  const { id, type, customerId, customerPhone, uncovered } = invoice
  return {
    share: {
      label: 'مشاركة PDF',
      short: 'مشاركة',
      icon: 'export',
      // Sharing and printing take the same path and differ only in the target.
      onPress: () => sendPaper(id, 'pdf'),
    },
    print: {
      label: 'طباعة',
      icon: 'printer-minimalistic',
      tone: 'neutral',
      onPress: () => sendPaper(id, 'printer'),
    },
    remind: {
      label: 'تذكير بالدفع',
      short: 'تذكير',
      icon: 'chat-round-line',
      tone: 'paid',
      // The customer is looked up at the tap and not when the record was built. A phone number or
      // name corrected in between is used even though the row kept its record.
      onPress: () => {
        // The document keeps the number that its customer had when it was written, or none.
        const phone = whatsappTarget(storedRow('customers', customerId ?? ''), customerPhone)
        // Gives the customer's present name, which may differ from the one written on the sale.
        const { customerName } = customerNow(invoice)
        // The overrides must follow the spread, or the sale's own name and remainder would win.
        // The sum asked for is `uncovered`, the same figure that has to be above zero before a
        // reminder is offered.
        const text = buildReminderText({ ...invoice, customerName, remaining: uncovered }, settings)
        return openLink(whatsappLink(text, phone))
      },
    },
    collect: {
      label: type === 'return' ? 'تسجيل المبلغ المُعاد' : 'تسجيل دفعة',
      short: type === 'return' ? 'إعادة' : 'دفعة',
      icon: 'hand-money',
      tone: 'paid',
      // Records nothing by itself: it opens the document's page with the payment sheet up, for
      // returns as for sales.
      onPress: () => router.push(invoiceHref(id, 'collect')),
    },
    tag: { label: 'وسم', icon: 'tag-price', tone: 'warn', onPress: () => onTag?.([id]) },
    copy: { label: 'نسخ إلى مستند جديد', short: 'نسخ', icon: 'documents', onPress: () => openCopyOf(id) },
    edit: editAction(() => router.push({ pathname: '/new', params: { id } }), 'تعديل المستند'),
    void: {
      label: 'إلغاء البيع',
      short: 'إلغاء',
      icon: 'undo-left-round',
      tone: 'warn',
      // The sale is not voided by the tap; its page opens with the void sheet, and the rest
      // happens there.
      onPress: () => router.push(invoiceHref(id, 'cancel')),
    },
    delete: deleteAction(() => askToDeleteInvoice(id, onDeleted)),
  }
}

/*
 * Gathers what the ticket page can do: the menu, the sheet that is open, the next step and the
 * notice about the last result. Work that writes goes through one wrapper, which runs it under the
 * one-at-a-time guard and turns its result or its error into the notice. The menu is rebuilt on
 * each render from the status, the right to write and the right to delete. Actions that need more
 * input open a sheet instead of writing at once.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { deleteWorkOrder, notifyWorkOrder, setWorkOrderStatus } from '@/books/repairs/workOrders'
import { cleanText } from '@/core/records/record'
import { knownStatus, type WorkOrder } from '@/core/repairs/workOrders'
import { askToDelete, NOT_TOLD, TELL_CUSTOMER, takeNextStep, tellCustomer } from '@/features/repairs/steps'
import { useCapabilities } from '@/store/team/capabilities'
import { canSendWhatsApp, type WaSendResult } from '@/store/webService/whatsapp'
import { useViewAs } from '@/store/writes/viewAs'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import type { Notice } from '@/ui/notices/NoticeRow'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import type { MenuChoice } from '@/ui/rows/rowRecord'

type TicketSheet = 'deposit' | 'status' | 'lines' | 'deliver'

const CHANGE_FAILED = 'تعذّر تغيير الحالة. حاول مجددًا.'

/** What a member may do with a ticket on its page, and what came of it. */
export function useTicketActions(ticket: WorkOrder) {
  const { id } = ticket
  const status = knownStatus(ticket.status)
  const { deleteDocuments } = useCapabilities()
  const mayWrite = useViewAs() === null
  const [sheet, openSheet] = useState<TicketSheet>()
  const [notice, setNotice] = useState<Notice>()
  const { isBusy, run } = useOneAtATime()

  // The old notice is cleared before the work starts, so it can't be taken for the new result.
  // Work that returns undefined succeeds silently. A thrown error becomes a red notice, with the
  // fallback handed to refusalText.
  const attempt = (work: () => Promise<Notice | undefined>, fallback: string) =>
    run(async () => {
      setNotice(undefined)
      try {
        setNotice(await work())
      } catch (error) {
        setNotice({ tone: 'debt', lines: [refusalText(error, fallback)] })
      }
    })

  const goOn = () => {
    // Delivery needs its own sheet, so a ready ticket is not moved on here.
    if (status === 'ready') return openSheet('deliver')
    return attempt(async () => {
      const isToldNow = await takeNextStep(ticket)
      // Only a step that calls for telling the customer goes further. If this shop can send
      // WhatsApp itself, the message goes out and its result is reported; otherwise the notice
      // offers a button to write to him by hand.
      if (!isToldNow) return undefined
      return canSendWhatsApp() ? toldNotice(ticket, await notifyWorkOrder(id)) : readyNotice(ticket)
    }, CHANGE_FAILED)
  }

  const markUnrepaired = (unrepaired: boolean) =>
    attempt(async () => {
      // The current status is written again unchanged, and only the unrepaired mark differs.
      await setWorkOrderStatus(id, status, { unrepaired })
      return undefined
    }, CHANGE_FAILED)

  const remove = () =>
    attempt(async () => {
      await deleteWorkOrder(id)
      // Leaving comes after the awaited deletion, so a failed one keeps the member on the page
      // with the notice.
      goBack('/repairs')
      return undefined
    }, 'تعذّر الحذف. حاول مجددًا.')

  const isOpen = status !== 'delivered'
  const menu: MenuChoice[] = [
    {
      key: 'customer',
      label: `حساب ${ticket.customerName}`,
      icon: 'user-rounded',
      onPress: () => router.push({ pathname: '/customer/[id]', params: { id: ticket.customerId } }),
    },
  ]
  // A blank phone number hides this choice, as there would be nobody to write to.
  if (status === 'ready' && cleanText(ticket.customerPhone)) {
    menu.push({
      key: 'tell',
      label: 'أبلغه أن جهازه جاهز',
      icon: 'chat-round-line',
      onPress: () => tellCustomer(ticket),
    })
  }
  if (mayWrite) {
    menu.push({
      key: 'edit',
      label: 'تعديل بيانات الاستلام',
      icon: 'pen-new-square',
      onPress: () => router.push({ pathname: '/repair/[id]', params: { id, edit: '1' } }),
    })
  }
  if (mayWrite && isOpen) {
    // The repaired and unrepaired choices exclude each other: the menu offers the one that would
    // flip the present mark.
    menu.push(
      { key: 'status', label: 'غيّر الحالة', icon: 'flag', onPress: () => openSheet('status') },
      ticket.unrepaired
        ? {
            key: 'repaired',
            label: 'أُصلح الجهاز',
            icon: 'check-circle',
            onPress: () => markUnrepaired(false),
          }
        : {
            key: 'unrepaired',
            label: 'لم يتم الإصلاح',
            detail: 'يعود الجهاز إلى صاحبه كما جاء.',
            icon: 'undo-left-round',
            onPress: () => markUnrepaired(true),
          },
    )
  }
  // Deleting takes both rights, and the deletion itself is handed to askToDelete as the callback.
  if (mayWrite && deleteDocuments) {
    menu.push({
      key: 'delete',
      label: 'حذف التذكرة',
      icon: 'trash-bin-trash',
      danger: true,
      onPress: () => askToDelete(ticket, remove),
    })
  }

  return { mayWrite, isOpen, menu, sheet, openSheet, notice, setNotice, isBusy, goOn }
}

/** Where the message did not go out, he can still be written to from this phone. */
function toldNotice(ticket: WorkOrder, result: WaSendResult): Notice {
  if (result.ok) return { tone: 'paid', lines: ['أُبلغ الزبون على واتساب أن جهازه جاهز.'] }
  return { tone: 'warn', lines: [`${NOT_TOLD}: ${result.message}`], action: tellAction(ticket) }
}

const tellAction = (ticket: WorkOrder) => ({ label: TELL_CUSTOMER, onPress: () => tellCustomer(ticket) })

function readyNotice(ticket: WorkOrder): Notice {
  return {
    tone: 'paid',
    lines: [`الجهاز جاهز. أبلغ ${ticket.customerName} ليستلمه.`],
    action: tellAction(ticket),
  }
}

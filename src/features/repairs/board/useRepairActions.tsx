/*
 * Builds the record behind each row of the board: its title and link, its preview, and the actions
 * in its menu and on its two sides. The hook reads the user's rights once and returns a plain
 * function, which can then be called for any ticket. The next step either opens the ticket's page
 * or goes through goOn, which changes the status first and sees to telling the customer after
 * that.
 */
import { router } from 'expo-router'

import { deleteWorkOrder, notifyWorkOrder } from '@/books/repairs/workOrders'
import { knownStatus, NEXT_ACTION, statusLabel, type WorkOrder } from '@/core/repairs/workOrders'
import { askToDelete, NOT_TOLD, TELL_CUSTOMER, takeNextStep, tellCustomer } from '@/features/repairs/steps'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { canSendWhatsApp } from '@/store/webService/whatsapp'
import { useViewAs } from '@/store/writes/viewAs'
import { alertRefusal } from '@/ui/notices/refusals'
import { preview } from '@/ui/rows/RecordPreview'
import { callAction, deleteAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

/**
 * The two statuses that stand out in the preview. The others fall back to 'muted' where this is
 * read.
 */
const PREVIEW_TONES = { ready: 'paid', waiting: 'warn' } as const

/** What can be done with a ticket on the board. */
export function useRepairActions(): (ticket: WorkOrder) => RowRecord {
  const { deleteDocuments } = useCapabilities()
  // While a view-as value is set, the next step and the deletion are left out, but opening the
  // ticket and the call action stay.
  const mayWrite = useViewAs() === null

  return (ticket) => {
    const { id, number, customerName, customerPhone, device, fault } = ticket
    const status = knownStatus(ticket.status)
    // Only handed to askToDelete here, not run. It catches its own rejection, so a refused
    // deletion ends in an alert.
    const remove = () =>
      deleteWorkOrder(id).catch((error: unknown) => alertRefusal(error, 'تعذّر الحذف', 'حاول مجددًا.'))

    // An action that is not allowed is an empty array, so the lists below can spread it without a
    // check.
    const next = mayWrite ? nextStep(ticket) : []
    const call = callAction(customerPhone)
    const deletion =
      mayWrite && deleteDocuments ? [deleteAction(() => askToDelete(ticket, remove), 'حذف التذكرة')] : []
    // Deletion comes last in the menu but first among the trailing actions.
    return {
      title: `تذكرة ${number} · ${customerName}`,
      href: { pathname: '/repair/[id]', params: { id } },
      ...preview({
        icon: 'toolbox',
        kicker: `تذكرة صيانة #${number}`,
        title: customerName,
        subtitle: device,
        facts: fault ? [{ label: 'العطل', value: fault }] : undefined,
        status: {
          text: statusLabel(ticket),
          tone: status === 'ready' || status === 'waiting' ? PREVIEW_TONES[status] : 'muted',
        },
      }),
      menu: [...next, ...call, ...deletion],
      leading: next,
      trailing: [...deletion, ...call],
    }
  }
}

/**
 * Has no entry for 'delivered', so nextStep must return before it reads this for such a ticket.
 */
const SHORT = { received: 'فحص', checking: 'جاهز', waiting: 'جاهز', ready: 'تسليم' } as const

/** A device that is ready goes back on its own page, where it is billed. */
function nextStep(ticket: WorkOrder): RowAction[] {
  const status = knownStatus(ticket.status)
  const label = NEXT_ACTION[status]
  if (!label || status === 'delivered') return []
  // A ready ticket is the one case in which the action only navigates. The other statuses are
  // changed right from the board.
  const isReady = status === 'ready'
  const onPress = () => {
    if (isReady) router.push({ pathname: '/repair/[id]', params: { id: ticket.id } })
    else void goOn(ticket)
  }
  const icon = isReady ? 'delivery' : 'check-circle'
  return [{ key: 'next', label, short: SHORT[status], icon, tone: 'paid', onPress }]
}

async function goOn(ticket: WorkOrder): Promise<void> {
  try {
    // A false result stops here, so the customer is told only after a step that was taken.
    if (!(await takeNextStep(ticket))) return
    // Where WhatsApp messages cannot be sent from here, the user is asked instead.
    if (!canSendWhatsApp()) return offerToTell(ticket)
    // A message that was not sent comes back as a result with ok false and gets its own alert.
    // Only what is thrown goes to the catch below.
    const result = await notifyWorkOrder(ticket.id)
    if (!result.ok) showAlert({ title: NOT_TOLD, message: result.message })
  } catch (error) {
    alertRefusal(error, 'تعذّر تغيير الحالة', 'حاول مجددًا.')
  }
}

/**
 * Nothing goes out by itself: tellCustomer runs only when its button is pressed.
 */
function offerToTell(ticket: WorkOrder): void {
  showAlert({
    title: 'الجهاز جاهز للتسليم',
    message: `هل تبلغ ${ticket.customerName} الآن؟`,
    buttons: [
      { text: 'لاحقًا', style: 'cancel' },
      { text: TELL_CUSTOMER, onPress: () => tellCustomer(ticket) },
    ],
  })
}

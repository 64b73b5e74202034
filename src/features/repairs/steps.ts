/** What is done with a ticket from its page and from the board alike: its next step, telling the customer, deleting it. */
import { customerNow } from '@/books/parties/customers'
import { setWorkOrderStatus } from '@/books/repairs/workOrders'
import { buildReadyText } from '@/core/messaging/readyText'
import { whatsappLink } from '@/core/messaging/whatsappLink'
import { sendsReady } from '@/core/repairs/intake'
import { knownStatus, type WorkOrder } from '@/core/repairs/workOrders'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { showAlert } from '@/platform/device/alerts'
import { openLink } from '@/platform/device/links'
import { storedRow } from '@/store/state/snapshot'
import { useTicketFigures } from '@/store/views/repairs'
import { settingsNow } from '@/store/views/settings'

/** Takes an open ticket one status on. True when its customer is now to be told that he can fetch his device. */
export async function takeNextStep(ticket: WorkOrder): Promise<boolean> {
  const target = knownStatus(ticket.status) === 'received' ? 'checking' : 'ready'
  await setWorkOrderStatus(ticket.id, target)
  return target === 'ready' && sendsReady(ticket)
}

export const TELL_CUSTOMER = 'أبلغه على واتساب'

export const NOT_TOLD = 'لم تُرسل رسالة «جاهز للتسليم»'

/** Opens his chat with the message written, from the ticket as it is by now. */
export function tellCustomer({ id, ...shown }: WorkOrder): void {
  const ticket = storedRow('workOrders', id) ?? { id, ...shown }
  const { customerName } = customerNow(ticket)
  const text = buildReadyText({ ...ticket, customerName }, useTicketFigures.read(ticket)?.due, settingsNow())
  void openLink(whatsappLink(text, ticket.customerPhone))
}

export function askToDelete(ticket: WorkOrder, onDelete: () => void): void {
  const { decimals, currencySymbol } = settingsNow()
  const { deposit = 0, invoice } = useTicketFigures.read(ticket) ?? {}
  const kept = 'فاتورة التسليم، إن وُجدت، تبقى كما هي.'
  showAlert({
    title: 'حذف التذكرة؟',
    message:
      deposit > 0 && !invoice
        ? `يبقى العربون (${formatMoneyWithSymbol(deposit, decimals, currencySymbol)}) رصيدًا للزبون في حسابه. ${kept}`
        : `تُحذف التذكرة وسجل حالتها. ${kept}`,
    buttons: [
      { text: 'تراجع', style: 'cancel' },
      { text: 'احذف', style: 'destructive', onPress: onDelete },
    ],
  })
}

/** What the customer is told when his device can be fetched. */
import type { WorkOrder } from '@/core/repairs/workOrders'
import type { MoneyAmount } from '@/core/values/money'
import { formatMoneyWithSymbol } from '@/core/values/money'
import type { ReminderSettings } from './reminderText'

type Ready = Pick<WorkOrder, 'number' | 'customerName' | 'device' | 'unrepaired'>

/** `due` is left out while the books that tell it are loading. */
export function buildReadyText(
  { number, customerName, device, unrepaired }: Ready,
  due: MoneyAmount | undefined,
  { decimals, currencySymbol, merchantName }: ReminderSettings,
): string {
  const at = merchantName ? ` لدى ${merchantName}` : ''
  const state = unrepaired ? 'جاهز للاستلام، ولم نتمكن من إصلاحه' : 'جاهز للتسليم'
  const toPay = due ? ` المستحق عند التسليم ${formatMoneyWithSymbol(due, decimals, currencySymbol)}.` : ''
  return `السلام عليكم ${customerName}، جهازكم ${device} ${state}${at} (تذكرة صيانة رقم ${number}).${toPay} شكرًا لكم.`
}

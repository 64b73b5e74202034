/** What the team is told when one of it has sold something. */
import type { RecordId } from '@/core/records/record'
import { toName } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { amountText, type LocalReminder, type ReminderSettings } from './reminder'

type TeamSale = {
  readonly total: MoneyAmount
  readonly customerName?: string
  /** The seller's name. */
  readonly by: string
  readonly invoiceId: RecordId
}

/**
 * Gives only the words and the page; id, day and hour are left to the caller.
 */
export function saleNotice(
  { total, customerName, by, invoiceId }: TeamSale,
  settings: Pick<ReminderSettings, 'decimals' | 'currencySymbol'>,
): Pick<LocalReminder, 'title' | 'body' | 'route'> {
  // A name of nothing but spaces counts as none. The text then says that the seller recorded a
  // sale, without naming a buyer, where `nameOf` would put its own words for a missing name.
  const [amount, customer] = [amountText(total, settings), customerName?.trim()]
  return {
    title: 'فاتورة جديدة',
    body: customer ? `${by} باع ${toName(customer, 'لـ ')} بـ ${amount}.` : `${by} سجّل بيعًا بـ ${amount}.`,
    route: `/invoice?id=${invoiceId}`,
  }
}

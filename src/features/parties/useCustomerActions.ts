/** What a customer's row offers, in whichever list it stands. */
import { type Href, router } from 'expo-router'
import type { DebtorRow } from '@/core/parties/debtors'
import type { RecordId } from '@/core/records/record'
import { partyLine, whatsappTarget } from '@/core/sales/partyDetails'
import { counted, NOUNS } from '@/core/values/counted'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting, useWords } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import { callAction, deleteAction, editAction, whatsappAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import type { CustomerListItem } from './customers/customerList'

// biome-ignore format: a table reads better in rows
const LOOKS = {
  statement: { label: 'كشف حساب', short: 'كشف', icon: 'document-text', tone: 'neutral' },
  pay: { label: 'قبض دفعة', short: 'قبض', icon: 'hand-money', tone: 'paid' },
  new: { label: 'فاتورة جديدة', short: 'فاتورة', icon: 'document-add' },
} as const

/**
 * The key picks the look and also becomes the action's own key. The route is opened on press, not
 * while the row is built.
 */
function leadsTo(key: keyof typeof LOOKS, href: Href): RowAction {
  return { key, ...LOOKS[key], onPress: () => router.push(href) }
}

/**
 * The hooks run once here, and the function that comes back calls none. A list can therefore call
 * it for as many rows as it likes, or skip some, without breaking the rules of hooks.
 */
export function useCustomerActions(): (item: CustomerListItem) => RowRecord | undefined {
  const can = useCapabilities()
  const mayWrite = useViewAs() === null
  const words = useWords()
  const reminderOf = useDebtReminder()

  return (item) => {
    const { id: customerId, name, customer, debtor } = item
    // Every route below needs the id, so a debt known only by a typed name ends here, and callers
    // have to cope with undefined.
    if (!customerId) return undefined
    const customerName = name || 'بدون اسم'
    // What is to open goes along as a parameter of its own name: `pageWith('pay')` gives `{ id,
    // pay: '1' }`, and `pageWith()` gives just `{ id }`.
    const pageWith = (open?: 'pay' | 'edit'): Href => ({
      pathname: '/customer/[id]',
      params: { id: customerId, ...(open && { [open]: '1' }) },
    })
    const statement: Href = { pathname: '/statement/[id]', params: { id: customerId } }
    const phone = whatsappTarget(customer) ?? undefined

    const call = callAction(customer?.phone)
    // Only a debtor gets the reminder and its label. The text is made together with the record, so
    // it states the sum that was due then, not at the time of the press.
    const whatsapp = debtor
      ? whatsappAction(phone, reminderOf(customerName, debtor), 'تذكير عبر واتساب')
      : whatsappAction(phone)
    // The order of the pushes is the order on the row. The same array is spread into the menu, so
    // both show the same actions.
    const leading: RowAction[] = []
    if (mayWrite && can.managePayments) leading.push(leadsTo('pay', pageWith('pay')))
    if (mayWrite && can.sell)
      leading.push(leadsTo('new', { pathname: '/new', params: { customerId, customerName } }))
    const edit = mayWrite ? [editAction(() => router.push(pageWith('edit')))] : []
    // Any one of the three rights is enough, since the action deletes nothing itself and only
    // opens the page where one chooses.
    const mayDelete = mayWrite && (can.deleteDocuments || can.deletePayments || can.adjustAccounts)
    const deletion = mayDelete ? [deleteAction(() => router.push(historyOf(customerId)))] : []

    // The menu holds every action; `leading` and `trailing` repeat some of them. What is not
    // permitted is an empty array, which simply vanishes when spread.
    return {
      title: customerName,
      href: pageWith(),
      ...preview({
        icon: 'user-rounded',
        kicker: words.customer,
        title: customerName,
        ...standingOf(item),
      }),
      menu: [...call, ...whatsapp, leadsTo('statement', statement), ...leading, ...edit, ...deletion],
      leading,
      trailing: [...call, ...deletion],
    }
  }
}

/** Where he chooses what of a customer's history is deleted. */
const historyOf = (id: RecordId): Href => ({
  pathname: '/delete-many',
  params: { scope: 'customer', id, clear: '1' },
})

/**
 * An empty merchant name falls back to `placeThe`. If that is empty too, the words about the place
 * drop out and the sentence still reads whole.
 */
function useDebtReminder(): (name: string, debtor: DebtorRow) => string {
  const written = useMoneyText()
  const { placeThe } = useWords()
  const place = useSetting('merchantName') || placeThe
  return (name, { remaining }) =>
    [
      `السلام عليكم ${name}،`,
      `تذكير ودّي: المستحق عليكم${place ? ` لدى ${place}` : ''} هو ${written(remaining)}.`,
      'شكرًا لتعاملكم معنا.',
    ].join('\n')
}

/**
 * A debt takes precedence: with a debtor the credit is not looked at. Without one, a credit of
 * 5,000 shows as that amount with a status, and a missing credit counts as 0, which reads as
 * settled and has no status.
 */
function standingOf({
  customer,
  debtor,
  credit = 0,
}: CustomerListItem): Pick<PreviewSpec, 'subtitle' | 'amount' | 'status' | 'facts'> {
  // Someone known only by name has no customer record, and then the subtitle stays undefined.
  const subtitle = (customer && partyLine(customer)) ?? customer?.phone
  if (!debtor) {
    const word = credit > 0 ? 'رصيد له' : 'الحساب مسدَّد'
    return {
      subtitle,
      amount: { word, value: credit, tone: 'paid' },
      status: credit > 0 ? { text: word, tone: 'paid' } : undefined,
    }
  }
  const { remaining, overdue, invoiceCount } = debtor
  return {
    subtitle,
    amount: { word: 'عليه الآن', value: remaining, tone: 'debt' },
    status: overdue ? { text: 'متأخر', tone: 'debt' } : undefined,
    facts: invoiceCount > 0 ? [{ label: 'المستندات', value: counted(invoiceCount, NOUNS.document) }] : [],
  }
}

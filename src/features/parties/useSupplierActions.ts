/** What a supplier's row offers, in whichever list it stands. */
import { type Href, router } from 'expo-router'

import { deleteSupplier, supplierDeletion as plannedDeletion } from '@/books/parties/suppliers'
import { supplierBalanceReading } from '@/core/money/balanceReadings'
import type { SupplierRecord } from '@/core/parties/parties'
import { partyLine } from '@/core/sales/partyDetails'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { alertRefusal } from '@/ui/notices/refusals'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import { callAction, confirmDelete, deleteAction, editAction, whatsappAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

// biome-ignore format: a table reads better in rows
const LOOKS = {
  statement: { label: 'كشف حساب', short: 'كشف', icon: 'document-text', tone: 'neutral' },
  pay: { label: 'تسجيل دفعة له', short: 'دفعة', icon: 'card-send' },
} as const

/**
 * The key serves twice, to find the look and to name the action. Nothing is opened before the
 * press.
 */
function leadsTo(key: keyof typeof LOOKS, href: Href): RowAction {
  return { key, ...LOOKS[key], onPress: () => router.push(href) }
}

/**
 * The function that comes back calls no hooks, so a list may use it for each row. `onDeleted` is
 * only passed on to the confirmation, and a caller with nothing to do afterwards leaves it out.
 */
export function useSupplierActions(): (
  supplier: SupplierRecord,
  balance: MoneyAmount,
  onDeleted?: () => void,
) => RowRecord {
  const { managePayments } = useCapabilities()
  // While somebody looks at the business as another, paying, editing and deleting are all left
  // out, whatever he may do otherwise.
  const mayWrite = useViewAs() === null

  return (supplier, balance, onDeleted) => {
    const { id, name, phone } = supplier
    // `pageWith('edit')` gives the parameters `{ id, edit: '1' }`; without an argument there is
    // only the id.
    const pageWith = (open?: 'pay' | 'edit'): Href => ({
      pathname: '/supplier/[id]',
      params: { id, ...(open && { [open]: '1' }) },
    })
    const statement: Href = { pathname: '/statement/[id]', params: { id, party: 'supplier' } }

    const call = callAction(phone)
    // Payment needs its own right besides, while editing and deleting below need only `mayWrite`.
    // The array is used in the menu and as `leading`, so the action is in both or in neither.
    const pay = mayWrite && managePayments ? [leadsTo('pay', pageWith('pay'))] : []
    const edit = mayWrite ? [editAction(() => router.push(pageWith('edit')))] : []
    const deletion = mayWrite ? [deleteAction(() => askToDelete(supplier, onDeleted))] : []

    return {
      title: name,
      href: pageWith(),
      ...preview({
        icon: 'delivery',
        kicker: 'مورّد',
        title: name,
        subtitle: partyLine(supplier) ?? phone,
        amount: standingOf(balance),
      }),
      menu: [
        ...call,
        ...whatsappAction(phone),
        leadsTo('statement', statement),
        ...pay,
        ...edit,
        ...deletion,
      ],
      leading: pay,
      trailing: [...call, ...deletion],
    }
  }
}

/** His deletion, and what is asked before it. */
export function supplierDeletion({ id, name }: SupplierRecord) {
  return {
    question: `حذف «${name}»؟`,
    consequence: 'يُحذف المورّد وكل قيوده، الفواتير والدفعات والتسويات. لا يمكن التراجع.',
    /** Whoever has to stay is not asked about. */
    beforeAsking: (ask: () => void) =>
      plannedDeletion(id).then(
        () => ask(),
        (error) => alertRefusal(error, 'تعذّر الحذف'),
      ),
    // Handed over as a function, so nothing is deleted until whoever asked the question calls it.
    remove: () => deleteSupplier(id),
  }
}

/**
 * The plan is tried first. If it is refused, the refusal is shown and the question never appears;
 * otherwise `confirmDelete` gets the question together with `remove` and `onDeleted`.
 */
function askToDelete(supplier: SupplierRecord, onDeleted?: () => void): void {
  const { question, consequence, beforeAsking, remove } = supplierDeletion(supplier)
  beforeAsking(() => confirmDelete(question, consequence, remove, onDeleted))
}

/**
 * The sign tells who owes whom, and the words carry it. A balance of 300 is owed to the supplier
 * and has the tone of a debt; one of -300 is owed by him and has the tone of something paid.
 */
function standingOf(balance: MoneyAmount): PreviewSpec['amount'] {
  const { amount, settled } = supplierBalanceReading(balance)
  // This has to come before the sign is looked at, because the last case takes whatever is not
  // above zero.
  if (settled) return { word: 'الحساب مسدَّد', value: 0, tone: 'paid' }
  return balance > 0
    ? { word: 'علينا له', value: amount, tone: 'debt' }
    : { word: 'لنا عليه', value: amount, tone: 'paid' }
}

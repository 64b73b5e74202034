/** What a purchase's row offers, in whichever list it stands. */
import { type Href, router } from 'expo-router'

import { deletePurchase } from '@/books/purchases/deletePurchase'
import { supplierNameNow } from '@/core/parties/nameNow'
import type { Purchase } from '@/core/purchases/purchase'
import type { RecordId } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { mayDelete } from '@/core/trash/targets'
import { counted, NOUNS } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { messageOf, refusalCode } from '@/core/values/refusal'
import { useMayManageCatalogue } from '@/features/catalogue/useMayManageCatalogue'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useSuppliers } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useOpenBill } from '@/store/views/parties'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { deletionMessage } from './deletionMessage'
import { sendBack, useSeesReturns } from './returns/sendBack'

/** `isOnAccount`: the list is the supplier's own account. It needs no way to itself, and holds other bills too. */
export function usePurchaseActions({ isOnAccount = false } = {}): (purchase: Purchase) => RowRecord {
  const can = useCapabilities()
  const suppliers = useSuppliers()
  const written = useMoneyText()
  const mayEdit = useMayManageCatalogue()
  // The hook stands before `&&` on purpose. With `mayEdit` first, it would be skipped for members
  // who may not edit, and the order of hooks would change when that right changes.
  const maySendBack = useSeesReturns() && mayEdit
  const editLabel = isOnAccount ? 'تعديل فاتورة الشراء' : 'تعديل الفاتورة'

  // This runs once for a row and not as a hook, so the hooks above are called once for the whole
  // list. For the same reason the open bill is fetched through `useOpenBill.read`, a plain call.
  return (purchase) => {
    const { id, supplierId } = purchase
    const name = supplierNameNow(purchase, suppliers) || 'بدون مورّد'
    const page: Href = { pathname: '/purchase', params: { id } }
    // Each action is a list of one or none, so that spreading them into the menu leaves no gaps
    // where a right is missing.
    const edit = mayEdit ? [editAction(() => router.push(page), editLabel)] : []
    // Needs a supplier on the bill, the right to manage expenses, and a list that is not already
    // this account.
    const account = supplierId && can.manageExpenses && !isOnAccount ? [accountAction(supplierId)] : []
    const returns = supplierId && maySendBack ? [sendBackAction(supplierId)] : []
    const deletion = mayEdit && mayDelete(can, 'purchase') ? [deleteAction(() => askToDelete(id))] : []
    // `leading` takes the first of edit and account: editing where it is allowed, otherwise the
    // way to the supplier, otherwise nothing. A purchase without an open bill is given 0 as owed,
    // which the preview shows as settled.
    return {
      title: `فاتورة شراء · ${name}`,
      href: mayEdit ? page : undefined,
      ...preview(purchasePreview(purchase, name, useOpenBill.read(id, can)?.home ?? 0, written)),
      menu: [...edit, ...account, ...returns, ...deletion],
      leading: [...edit, ...account].slice(0, 1),
      trailing: deletion,
    }
  }
}

function accountAction(supplierId: RecordId): RowAction {
  return {
    key: 'supplier',
    label: 'حساب المورّد',
    short: 'المورّد',
    icon: 'delivery',
    tone: 'neutral',
    onPress: () => router.push({ pathname: '/supplier/[id]', params: { id: supplierId } }),
  }
}

function sendBackAction(supplierId: RecordId): RowAction {
  return {
    key: 'return',
    label: 'إرجاع بضاعة للمورّد',
    short: 'إرجاع',
    icon: 'undo-left-round',
    tone: 'warn',
    onPress: () => sendBack(supplierId),
  }
}

/**
 * The message is worked out when the question is asked, so it speaks of the books at that moment.
 * A rejected deletion goes to `leadToTrash` before the promise is handed back to `confirmDelete`.
 */
function askToDelete(id: RecordId): void {
  confirmDelete('حذف فاتورة الشراء؟', deletionMessage(id), () => deletePurchase(id).catch(leadToTrash))
}

/** There a merge can be taken back that the bill is older than. */
function leadToTrash(error: unknown): void {
  // Just this one refusal has a remedy in the trash. Other errors are thrown again, so the promise
  // stays rejected for `confirmDelete` instead of looking like a success.
  if (refusalCode(error) !== 'merged_since') throw error
  showAlert({
    title: 'لا يمكن ذلك',
    message: messageOf(error),
    buttons: [
      { text: 'رجوع', style: 'cancel' },
      { text: 'افتح سلة المحذوفات', onPress: () => router.push('/trash') },
    ],
  })
}

/**
 * The sign of `owed` picks the wording. With a total of 11,500 and 4,000 owed, the preview leads
 * with 4,000 as debt and lists 11,500 as a fact. With 0 owed it leads with 11,500 as settled, and
 * with -500 it still leads with 11,500 but speaks of an advance payment.
 */
function purchasePreview(
  { serial, series, supplierRef, items, total, date }: Purchase,
  title: string,
  owed: MoneyAmount,
  written: (amount: MoneyAmount) => string,
): PreviewSpec {
  return {
    icon: 'delivery',
    kicker: serial ? `فاتورة شراء #${numberInSeries(serial, series)}` : 'فاتورة شراء',
    title,
    subtitle: supplierRef ? `فاتورة المورّد رقم ${supplierRef}` : counted(items.length, NOUNS.product),
    date,
    ...(owed > 0
      ? {
          amount: { word: 'على الحساب', value: owed, tone: 'debt' },
          facts: [{ label: 'الإجمالي', value: written(total) }],
          status: { text: 'غير مسددة', tone: 'debt' },
        }
      : {
          amount: { word: 'الإجمالي', value: total, tone: 'ink' },
          status: { text: owed < 0 ? 'دفعة مقدّمة' : 'مسدَّدة', tone: 'paid' },
        }),
  }
}

/** What a cheque offers where it stands among other things that fall due. The register has a longer menu. */
import { router } from 'expo-router'

import { CHEQUE_KIND_LABEL, type Cheque, isOpenCheque } from '@/core/money/cheques'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

/**
 * Ends the menu of every cheque here. It opens the register without naming a cheque, unlike
 * `clearAction`.
 */
const OPEN_REGISTER: RowAction = {
  key: 'cheques',
  label: 'سجل الصكوك',
  short: 'الصكوك',
  icon: 'bill-list',
  tone: 'neutral',
  onPress: () => router.push('/cheques'),
}

export function useChequeRowActions(): (cheque: Cheque) => RowRecord {
  const { managePayments, manageExpenses } = useCapabilities()
  const isViewing = useViewAs() !== null
  return (cheque) => {
    // Clearing is recorded as a payment, so the right depends on the direction: payments for a
    // received cheque, expenses for an issued one. Viewing as someone else rules it out for both.
    const mayClear = !isViewing && (cheque.kind === 'received' ? managePayments : manageExpenses)
    // An array of one or none, so it can be spread into the menu and also serve as `leading`. A
    // cheque without a party gets no clearing here, even with the right to it.
    const leading = mayClear && isOpenCheque(cheque) && cheque.partyId ? [clearAction(cheque)] : []
    return {
      title: `${CHEQUE_KIND_LABEL[cheque.kind]} · ${cheque.partyName}`,
      href: '/cheques',
      ...preview(previewOf(cheque)),
      menu: [...leading, OPEN_REGISTER],
      leading,
    }
  }
}

function clearAction({ id }: Cheque): RowAction {
  return {
    key: 'clear',
    label: 'صُرف الصك',
    short: 'صُرف',
    icon: 'check-circle',
    tone: 'paid',
    // Clears nothing by itself. The id goes along as a parameter, and the register takes the
    // clearing from there.
    onPress: () => router.push({ pathname: '/cheques', params: { cheque: id } }),
  }
}

/**
 * Received cheques count as ours: their amount is marked as owed to us in the paid tone, issued
 * ones as owed by us in the debt tone.
 */
function previewOf({ kind, bank, number, partyName, amount, dueDate }: Cheque): PreviewSpec {
  const isOurs = kind === 'received'
  return {
    icon: 'card',
    tone: isOurs ? 'paid' : 'warn',
    kicker: `${CHEQUE_KIND_LABEL[kind]} · ${bank} ${number}`,
    title: partyName,
    amount: { value: amount, word: isOurs ? 'لنا' : 'علينا', tone: isOurs ? 'paid' : 'debt' },
    date: dueDate,
  }
}

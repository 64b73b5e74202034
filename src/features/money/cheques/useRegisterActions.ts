/** What a member can do with a cheque in the register, and the deletion that he can still take back. */
import { router } from 'expo-router'
import { useState } from 'react'

import { deleteCheque, restoreCheque, setChequeStatus } from '@/books/money/cheques'
import { returnClearedCheque } from '@/books/trash/returnedCheques'
import { type Cheque, isOpenCheque } from '@/core/money/cheques'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { alertRefusal } from '@/ui/notices/refusals'
import { deleteAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { CHEQUE_PARTY } from './chequeParties'

export type ChequeActions = {
  /** The bar under the row. Both are empty for a cheque that this member cannot move. */
  readonly clear?: RowAction
  readonly more: readonly RowAction[]
  /**
   * Menu and swipe actions of the row itself, apart from the bar.
   */
  readonly record: RowRecord
}

/**
 * Builds the actions for each cheque and remembers the last one deleted, so that it can be
 * restored. Clearing is only handed on through `onClear`, because it needs a payment and not just
 * a new status.
 */
export function useRegisterActions(onClear: (cheque: Cheque) => void) {
  const can = useCapabilities()
  const isViewing = useViewAs() !== null
  const [deleted, setDeleted] = useState<Cheque>()
  const forgetDeleted = () => setDeleted(undefined)

  const remove = async ({ id }: Cheque) => {
    try {
      const gone = await deleteCheque(id)
      // Only a cheque that the deletion hands back can be undone; otherwise no undo bar appears.
      if (gone) setDeleted(gone)
    } catch (error) {
      alertRefusal(error, 'تعذّر الحذف')
    }
  }

  // The cheque is forgotten only after it has been restored. A failure shows an alert and leaves
  // `deleted` as it was, so the undo can be tried again.
  const restore = (cheque: Cheque) => restoreCheque(cheque).then(forgetDeleted, alertRefusal)

  // Sorts cheques into three cases, and the order counts. A received cheque that was cleared can
  // still bounce, given the right to delete payments; this must come first, as the next test turns
  // away whatever is not open. Ended cheques, and issued ones without the right to expenses, offer
  // only the account. The rest are open and get the full set.
  const actionsOf = (cheque: Cheque): ChequeActions => {
    const account = accountAction(cheque)
    const readOnly = { title: `صك ${cheque.number} · ${cheque.partyName}`, menu: account }
    if (cheque.status === 'cleared' && cheque.kind === 'received' && can.deletePayments) {
      const bounce = lateReturnAction(cheque)
      return { more: [bounce], record: isViewing ? readOnly : { ...readOnly, menu: [bounce, ...account] } }
    }
    if (!isOpenCheque(cheque) || (cheque.kind === 'issued' && !can.manageExpenses))
      return { more: [], record: readOnly }

    // Offered on an open received cheque without a look at `managePayments`; `start` in
    // `useClearing` makes that check and explains a refusal.
    const clear = clearAction(() => onClear(cheque))
    const [bounce, cancel] = endingActions(cheque)
    // Empty without the right, so that spreading it below adds nothing.
    const deletion = can.deleteDocuments ? [deleteAction(() => remove(cheque), 'حذف الصك')] : []
    const record = {
      title: readOnly.title,
      menu: [clear, bounce, cancel, ...account, ...deletion],
      leading: [clear],
      trailing: [...deletion, bounce],
    }
    return { clear, more: [bounce, cancel, ...deletion], record: isViewing ? readOnly : record }
  }

  return { actionsOf, deleted, restore, forgetDeleted }
}

function clearAction(onPress: () => void): RowAction {
  return { key: 'clear', label: 'صُرف', icon: 'check-circle', tone: 'paid', onPress }
}

const alertUnchanged = (error: unknown) => alertRefusal(error, 'تعذّر التغيير')

/**
 * One look for two different deeds: ending an open cheque and returning one already cleared. They
 * share a key, but `actionsOf` never puts both on the same cheque.
 */
const BOUNCE = { key: 'bounce', label: 'مرتجع', icon: 'undo-left-round', tone: 'warn' } as const

/** The bank had paid it out, so it takes money along. */
function lateReturnAction({ id, partyName }: Cheque): RowAction {
  // Pressing only asks. The return is booked from the destructive button of the alert.
  const onPress = () =>
    showAlert({
      title: 'أرجع المصرف الصك بعد صرفه؟',
      message: `يخرج المبلغ من الحساب الذي دخله، ويعود دينًا على ${partyName}.`,
      buttons: [
        { text: 'تراجع', style: 'cancel' },
        {
          text: 'الصك مرتجع',
          style: 'destructive',
          onPress: () => void returnClearedCheque(id).catch(alertUnchanged),
        },
      ],
    })
  return { ...BOUNCE, onPress }
}

/**
 * The order of the pair matters, as `actionsOf` takes it apart by position.
 */
function endingActions({ id }: Cheque): [bounce: RowAction, cancel: RowAction] {
  // Returns the handler, so building the menu changes no status; `endAs('bounced')` writes only
  // when it is pressed.
  const endAs = (status: 'bounced' | 'cancelled') => () => setChequeStatus(id, status).catch(alertUnchanged)
  return [
    { ...BOUNCE, onPress: endAs('bounced') },
    {
      key: 'cancel',
      label: 'إلغاء الصك',
      short: 'إلغاء',
      icon: 'danger-circle',
      tone: 'neutral',
      onPress: endAs('cancelled'),
    },
  ]
}

/**
 * A list of one or none, ready to be spread into a menu. The type of the party is also its path,
 * so a received cheque leads to `/customer/[id]` and an issued one to `/supplier/[id]`.
 */
function accountAction({ kind, partyId }: Cheque): RowAction[] {
  if (!partyId) return []
  const { type, account } = CHEQUE_PARTY[kind]
  const onPress = () => router.push({ pathname: `/${type}/[id]`, params: { id: partyId } })
  return [{ key: 'account', label: account, icon: 'user-rounded', tone: 'neutral', onPress }]
}

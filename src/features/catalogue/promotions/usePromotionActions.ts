/** What can be done with a promotion, in its row and in its form. */
import { deletePromotion, stopPromotion } from '@/books/catalogue/promotions'
import { type Promotion, promotionState } from '@/core/catalogue/promotions'
import { showAlert } from '@/platform/device/alerts'
import { useCurrentDay } from '@/store/views/currentDay'
import { useViewAs } from '@/store/writes/viewAs'
import { alertRefusal } from '@/ui/notices/refusals'
import { deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

export type PromotionActions = { readonly record: RowRecord; readonly stop?: RowAction }

/**
 * The returned function works out the state afresh on each call, from the day read in this render,
 * so one callback serves a whole list and the single form alike.
 */
export function usePromotionActions(
  onEdit: (promotion: Promotion) => void,
): (promotion: Promotion) => PromotionActions {
  const today = useCurrentDay()
  const isViewing = useViewAs() !== null
  return (promotion) => {
    // An ended promotion has nothing to stop. `stop` is then undefined, and the empty `leading`
    // below keeps it out of the menu too.
    const stop = promotionState(promotion, today) === 'ended' ? undefined : stopAction(promotion)
    if (isViewing) return { stop, record: {} }
    const leading = stop ? [stop] : []
    const trailing = [deleteAction(() => askToDelete(promotion))]
    const menu = [editAction(() => onEdit(promotion)), ...leading, ...trailing]
    return { stop, record: { title: promotion.name, menu, leading, trailing } }
  }
}

function stopAction({ id }: Promotion): RowAction {
  return {
    key: 'stop',
    label: 'أوقف التخفيض',
    short: 'إيقاف',
    icon: 'stopwatch',
    tone: 'warn',
    onPress: () => stopPromotion(id).catch((error) => alertRefusal(error, 'تعذّر الإيقاف')),
  }
}

export function askToDelete({ id, name }: Promotion, onDeleted?: () => void): void {
  // Both handlers go to a single `then`, so the refusal alert answers a failed deletion only. An
  // error thrown by `onDeleted` is not reported as one, and `onDeleted` does not run when the
  // deletion fails.
  const remove = () => deletePromotion(id).then(onDeleted, (error) => alertRefusal(error, 'تعذّر الحذف'))
  showAlert({
    title: `حذف «${name}»؟`,
    buttons: [
      { text: 'تراجع', style: 'cancel' },
      { text: 'حذف', style: 'destructive', onPress: remove },
    ],
  })
}

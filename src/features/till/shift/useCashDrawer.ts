import type { Attribution, Dated } from '@/core/records/record'
import { useActingUid } from '@/store/team/capabilities'
import { useOthersDrawers } from '@/store/views/staff'

/**
 * Whose drawer the cash of a form comes out of, or goes into. Unless another is chosen it is that of the writer. The form
 * keeps what was `chosen`, the empty text for nobody else's. A `saved` record counts in the drawers of the time when it was
 * written.
 */
export function useCashDrawer(
  movesCash: boolean,
  chosen: string | undefined,
  change: (chosen: { readonly drawerOf: string }) => void,
  saved?: Attribution & Pick<Dated, 'date'>,
) {
  const uid = useActingUid()
  const others = useOthersDrawers(saved ? saved.createdBy : uid, saved && (saved.createdAt ?? saved.date))
  // A drawer that was closed meanwhile can't be seen any more. What is stored stays.
  const counts = movesCash && (saved || others.some(({ openedBy }) => openedBy === chosen))
  return {
    offered: movesCash ? others : [],
    drawerOf: (counts && chosen) || undefined,
    choose: (uid: string) => change({ drawerOf: uid }),
  }
}

export type CashDrawer = ReturnType<typeof useCashDrawer>

import { NO_ROWS } from '@/core/records/lists'
import type { Attribution, Dated } from '@/core/records/record'
import type { DrawerOffered } from '@/core/till/othersDrawers'
import { getActingUid, getCapabilities, useActingUid, useCapabilities } from '@/store/team/capabilities'
import { useDrawersOffered } from '@/store/views/staff'

type Saved = Attribution & Pick<Dated, 'date'> & { readonly drawerOf?: string }

type Cash = {
  readonly moves: boolean
  /** The empty text for nobody else's drawer. */
  readonly chosen: string | undefined
  /** The stored record that is being edited. */
  readonly saved?: Saved
}

/**
 * Whose drawer the cash of a form comes out of, or goes into. Unless another is chosen it is that of the writer. A saved
 * record counts in the drawers of the time when it was written.
 */
export function useCashDrawer(cash: Cash, change: (chosen: { readonly drawerOf: string }) => void) {
  const { saved } = cash
  const uid = useActingUid()
  const { adjustAccounts } = useCapabilities()
  const others = useDrawersOffered(saved ? saved.createdBy : uid, saved && (saved.createdAt ?? saved.date))
  return { ...drawerFor(cash, others, adjustAccounts), choose: (uid: string) => change({ drawerOf: uid }) }
}

export type CashDrawer = ReturnType<typeof useCashDrawer>

/** The same for an editor that reads its form only when it saves. */
export function chosenDrawer(cash: Cash): string | undefined {
  const others = useDrawersOffered.read(getActingUid())
  return drawerFor(cash, others, getCapabilities().adjustAccounts).drawerOf
}

function drawerFor({ moves, chosen, saved }: Cash, others: readonly DrawerOffered[], mayChoose: boolean) {
  // A cashier could hide his own shortage in a colleague's drawer. What somebody else has chosen stays.
  if (!mayChoose) return { offered: NO_ROWS, drawerOf: saved?.drawerOf }
  if (!moves) return { offered: NO_ROWS, drawerOf: undefined }
  // A drawer that was closed meanwhile can't be seen any more. What is stored stays.
  const counts = saved || others.some(({ openedBy }) => openedBy === chosen)
  return { offered: others, drawerOf: (counts && chosen) || undefined }
}

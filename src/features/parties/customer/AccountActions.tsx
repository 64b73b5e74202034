/*
 * Builds the buttons over a customer's account from two sources: the menu that his row has in a
 * list, and actions put together here from the member's capabilities. Actions with a sheet hand
 * its name to the page through `onOpen`, and the others go to a route. Each group is a list that
 * is empty when it is not allowed, so that they can be spread one after another in the order in
 * which they are shown.
 */
import { type Href, router } from 'expo-router'

import { useCustomerActions } from '@/features/parties/useCustomerActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useDebtor } from '@/store/views/parties'
import { useViewAs } from '@/store/writes/viewAs'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import type { CustomerLedger, CustomerSheet } from './CustomerPage'

type AccountActionsProps = { ledger: CustomerLedger; onOpen: (sheet: CustomerSheet) => void }

/** What can be done on his account. The rest of what his row offers in a list is in the menu. */
export function AccountActions({ ledger: { customer, credit }, onOpen }: AccountActionsProps) {
  const can = useCapabilities()
  // While the business is viewed as someone else, the actions built here are all withheld,
  // whatever the capabilities say.
  const mayWrite = useViewAs() === null
  const { id, name } = customer
  // No menu at all counts as an empty one, and then only the actions built here are left.
  const menu = useCustomerActions()({ id, name, customer, debtor: useDebtor(id) })?.menu ?? []
  // Gives a list and not one action, so a key that the menu lacks leaves no gap in the tiles.
  const offered = (key: string) => menu.filter((action) => action.key === key)
  // A tile is too narrow for what the menu says in full.
  const whatsapp = offered('whatsapp').map((action) => ({ ...action, label: action.short ?? action.label }))

  const opens = (key: string, label: string, icon: PageAction['icon'], href: Href): PageAction => ({
    key,
    label,
    icon,
    onPress: () => router.push(href),
  })
  const returns =
    mayWrite && can.returnSales
      ? [
          opens('return', 'راجع بضاعة', 'undo-left-round', {
            pathname: '/return',
            params: { customerId: id },
          }),
        ]
      : []
  const closing =
    mayWrite && can.closeAccounts
      ? [opens('closing', 'فاتورة نهائية', 'bill-check', { pathname: '/closing/new/[id]', params: { id } })]
      : []
  // Only money that stands in his favour can be handed back, so a credit of 0 shows no tile.
  const refund: PageAction[] =
    mayWrite && can.adjustAccounts && credit > 0
      ? [{ key: 'refund', label: 'أعد الرصيد نقدًا', icon: 'cash-out', onPress: () => onOpen('refund') }]
      : []

  const corrections: PageAction[] =
    mayWrite && can.adjustAccounts
      ? [
          { key: 'opening', label: 'الرصيد السابق', icon: 'flag', onPress: () => onOpen('opening') },
          { key: 'adjust', label: 'تسوية الحساب', icon: 'scale', onPress: () => onOpen('adjust') },
        ]
      : []

  // `danger` is set anew on each entry under "more", so there only the deletion keeps it.
  return (
    <ProjectActions
      primary={
        mayWrite && can.managePayments ? { label: 'تسجيل دفعة', onPress: () => onOpen('pay') } : undefined
      }
      tiles={[...offered('new'), ...offered('statement'), ...whatsapp, ...refund]}
      more={[...offered('call'), ...returns, ...closing, ...corrections, ...offered('delete')].map(
        (action) => ({
          ...action,
          danger: action.key === 'delete',
        }),
      )}
    />
  )
}

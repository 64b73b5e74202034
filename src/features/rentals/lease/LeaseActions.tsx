/*
 * Builds the actions of one lease: receiving rent as the primary one, everything else in the menu.
 * The choices are made on each render, and the user's rights and the state of the lease decide
 * which of them are listed. Renewing and ending open a sheet of the page through open, while
 * editing, printing and receiving lead to other routes.
 */
import { router } from 'expo-router'

import { deleteLease } from '@/books/rentals/leases'
import { askToDelete } from '@/features/rentals/askToDelete'
import { tenantAction } from '@/features/rentals/rentalPages'
import { useMayManageRentals } from '@/features/rentals/useMayManageRentals'
import { useCapabilities } from '@/store/team/capabilities'
import type { LeaseView } from '@/store/views/rentals'
import { ProjectActions } from '@/ui/controls/ProjectActions'
import { goBack } from '@/ui/page/goBack'
import { type MenuChoice, menuChoices } from '@/ui/rows/rowRecord'
import type { LeaseSheetName } from './LeasePage'

type LeaseActionsProps = { view: LeaseView; open: (sheet: LeaseSheetName) => void }

export function LeaseActions({ view: { lease, bills }, open }: LeaseActionsProps) {
  const { id, customerId } = lease
  const { managePayments } = useCapabilities()
  const mayManage = useMayManageRentals()
  // One bill or one deposit move is enough to withdraw deletion, and the words of its question
  // rely on that.
  const hasMoney = bills.length > 0 || Object.keys(lease.deposits ?? {}).length > 0

  const renew: MenuChoice = {
    key: 'renew',
    label: 'تجديد العقد',
    icon: 'calendar-date',
    onPress: () => open('renew'),
  }
  const end: MenuChoice = { key: 'end', label: 'إنهاء العقد', icon: 'flag', onPress: () => open('end') }
  const edit: MenuChoice = {
    key: 'edit',
    label: 'تعديل العقد',
    icon: 'pen-new-square',
    onPress: () => router.push({ pathname: '/lease/new', params: { edit: id } }),
  }
  const remove: MenuChoice = {
    key: 'delete',
    label: 'حذف العقد',
    icon: 'trash-bin-trash',
    danger: true,
    onPress: () =>
      askToDelete('حذف العقد؟', 'لم تصدر عليه فاتورة إيجار ولم يُسجَّل عليه تأمين، فيُحذف نهائيًا.', async () => {
        // Awaited so that a failed deletion leaves the user on the lease instead of going back.
        await deleteLease(id)
        goBack('/rentals')
      }),
  }
  // A lease with an end date already set can no longer be ended, but can still be renewed and
  // edited.
  const more: MenuChoice[] = [
    ...(mayManage ? [renew, ...(lease.endedOn ? [] : [end]), edit] : []),
    {
      key: 'print',
      label: 'اطبع ملخص العقد',
      icon: 'printer-minimalistic',
      onPress: () => router.push({ pathname: '/lease-paper/[id]', params: { id } }),
    },
    ...menuChoices([tenantAction(lease)]),
    ...(mayManage && !hasMoney ? [remove] : []),
  ]
  const receive = {
    label: 'استلام الإيجار',
    icon: 'hand-money',
    // Rent is received on the tenant's page, so the route takes the customer's id and not the
    // lease's.
    onPress: () => router.push({ pathname: '/customer/[id]', params: { id: customerId, pay: '1' } }),
  } as const
  return <ProjectActions primary={managePayments ? receive : undefined} tiles={[]} more={more} />
}

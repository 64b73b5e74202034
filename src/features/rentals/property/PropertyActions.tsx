/*
 * Offers what can be done with a property: a main button, tiles and a further menu, each filtered
 * by the user's rights. Sheets are opened through the open callback of the page, while hiding and
 * deleting are written from here. A hidden property takes no new units but keeps its expense tile
 * and its menu.
 */
import { router } from 'expo-router'

import { deleteProperty, saveProperty } from '@/books/rentals/properties'
import type { RentalProperty } from '@/core/rentals/leases'
import { askToDelete } from '@/features/rentals/askToDelete'
import { useMayManageRentals } from '@/features/rentals/useMayManageRentals'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import { alertRefusal } from '@/ui/notices/refusals'
import { deleteAction } from '@/ui/rows/rowActions'
import { type MenuChoice, menuChoices } from '@/ui/rows/rowRecord'
import type { PropertySheet } from './PropertyView'

type PropertyActionsProps = {
  property: RentalProperty
  hasUnits: boolean
  open: (sheet: PropertySheet) => void
}

export function PropertyActions({ property, hasUnits, open }: PropertyActionsProps) {
  const { id, name, archived } = property
  const { manageExpenses } = useCapabilities()
  // useViewAs stands first because it is a hook: behind manageExpenses, the && could skip it on
  // some renders.
  const maySpend = useViewAs() === null && manageExpenses
  const mayManage = useMayManageRentals()
  const mayAdd = mayManage && !archived

  const several: PageAction = {
    key: 'several',
    label: 'أضف عدة وحدات',
    icon: 'buildings-2',
    onPress: () => open('units'),
  }
  const expense: PageAction = {
    key: 'expense',
    label: 'مصروف على العقار',
    icon: 'wallet-money',
    onPress: () => router.push({ pathname: '/expenses', params: { new: '1', property: id } }),
  }
  const more: MenuChoice[] = [
    { key: 'edit', label: 'تعديل العقار', icon: 'pen-new-square', onPress: () => open('property') },
    {
      key: 'hide',
      label: archived ? 'إظهار العقار في القائمة' : 'إخفاء العقار من القائمة',
      icon: archived ? 'eye' : 'eye-closed',
      // Sends just the id, the name and the flipped flag; the remaining details, such as the
      // address, stay as they were saved.
      onPress: () =>
        void saveProperty({ id, name, archived: !archived }).catch((error) => alertRefusal(error)),
    },
  ]
  // Leaves only after the deletion has succeeded, and by replace, so that the page of a deleted
  // property is not left in the history.
  const remove = async () => {
    await deleteProperty(id)
    router.replace('/rentals')
  }
  // Deleting is offered only while the property has no units, which is also what the question
  // tells the user.
  if (!hasUnits) {
    const ask = () => askToDelete(`حذف «${name}»؟`, 'لا وحدات فيه، فيُحذف نهائيًا.', remove)
    more.push(...menuChoices([deleteAction(ask, 'حذف العقار')]))
  }
  return (
    <ProjectActions
      primary={mayAdd ? { label: 'وحدة جديدة', onPress: () => open('unit') } : undefined}
      tiles={[...(mayAdd ? [several] : []), ...(maySpend ? [expense] : [])]}
      more={mayManage ? more : undefined}
    />
  )
}

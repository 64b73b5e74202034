/*
 * Builds the menu of the till's rarer actions from the modules in use and the rights of whoever is
 * acting. Exchange, shift and settings are always there; a press either opens a sheet in the till
 * or goes to another page.
 */
import { router } from 'expo-router'

import { useCapabilities } from '@/store/team/capabilities'
import { useHasModule } from '@/store/views/settings'
import { MoreMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { openSheet, useTill } from './till'

/** What is not part of every sale. */
export function TillMenu() {
  const { till } = useTill()
  const { returnSales, voidOwnSales } = useCapabilities()
  const delivers = useHasModule('delivery')
  // A fresh array on each drawing, so adding to it below leaves nothing behind for the next.
  const items: MenuChoice[] = [
    {
      key: 'exchange',
      icon: 'round-transfer-horizontal',
      label: 'استبدال',
      detail: 'قطعة يردّها الزبون بقطعة أخرى',
      onPress: () => openSheet(till, 'exchange'),
    },
    { key: 'shift', icon: 'safe-square', label: 'الوردية', onPress: () => router.push('/shift') },
    {
      key: 'settings',
      icon: 'widget-5',
      label: 'إعدادات نقطة البيع',
      onPress: () => router.push('/settings/pos'),
    },
  ]
  if (delivers) {
    // Put in front, so deliveries come first where they are in use.
    items.unshift({
      key: 'delivery',
      icon: 'delivery',
      label: 'التوصيل',
      detail: 'ما ينتظر، وما مع السائقين',
      onPress: () => router.push('/delivery'),
    })
  }
  // Either right is enough for the entry. Which sales may be voided is not decided here.
  if (returnSales || voidOwnSales) {
    items.push({
      key: 'void',
      icon: 'undo-left-round',
      label: 'إلغاء بيع',
      danger: true,
      onPress: () => openSheet(till, 'voidList'),
    })
  }
  return <MoreMenu items={items} />
}

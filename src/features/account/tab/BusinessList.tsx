/*
 * Lists the businesses of the account and carries out the two things a row can ask for: opening a
 * business and leaving it. Opening is immediate, while leaving goes through a confirmation first.
 * Leaving the open business moves to another one beforehand, if there is one to move to. The uid
 * being left is kept as state, so that its row can be dimmed and disabled meanwhile.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { showAlert } from '@/platform/device/alerts'
import { useSession } from '@/store/session/session'
import { chooseShop, switchShop } from '@/store/session/switching'
import { leaveShop } from '@/store/team/rosterWrites'
import { type ShopEntry, useShops } from '@/store/views/shops'
import { alertRefusal } from '@/ui/notices/refusals'
import { Group } from '@/ui/settings/Group'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { BusinessRow } from './BusinessRow'
import { businessAfter } from './identity'

/** The businesses of the account. `onDone` follows a choice, and a leaving that worked. */
export function BusinessList({ onDone }: { onDone: () => void }) {
  const { shops, activeShopUid, ownHidden } = useShops()
  const userUid = useSession().user?.uid
  const [leavingUid, setLeavingUid] = useState<string>()

  const choose = ({ uid, name }: ShopEntry) => {
    // Tapping the business that is already open switches nothing and only reports that the choice
    // is done.
    if (uid !== activeShopUid) chooseShop(uid, name)
    onDone()
  }

  const leave = async (uid: string) => {
    setLeavingUid(uid)
    // The switch comes first: losing the open business would be announced to him as a dismissal.
    const next = uid === activeShopUid && businessAfter(uid, { shops, ownHidden, userUid })
    // `next` is falsy when another business is being left, or when none remains to go to; then no
    // switch is made.
    if (next) switchShop(next.uid, next.name)
    try {
      await leaveShop(uid)
      onDone()
    } catch (error) {
      alertRefusal(error, 'تعذّر الخروج')
    } finally {
      // Runs after a refusal too, so the row can be pressed again.
      setLeavingUid(undefined)
    }
  }

  const askToLeave = ({ uid, name }: ShopEntry) =>
    showAlert({
      title: `تخرج من «${name}»؟`,
      message: 'لن ترى دفتر هذا النشاط بعد الآن. ما سجّلته يبقى فيه، وللعودة تحتاج دعوة جديدة.',
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'اخرج', style: 'destructive', onPress: () => leave(uid) },
      ],
    })

  return (
    <Group>
      <SheetScrollView style={styles.list}>
        {shops.map((shop, index) => (
          <BusinessRow
            key={shop.uid}
            shop={shop}
            isOpen={shop.uid === activeShopUid}
            isBeingLeft={shop.uid === leavingUid}
            divided={index > 0}
            onChoose={() => choose(shop)}
            onLeave={() => askToLeave(shop)}
          />
        ))}
      </SheetScrollView>
    </Group>
  )
}

/**
 * A longer list scrolls inside this height.
 */
const styles = StyleSheet.create({ list: { maxHeight: 340 } })

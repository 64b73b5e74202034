/*
 * Watches the path while the store proposes another business, and puts the question when the user
 * reaches a page on which work starts. Either answer first switches or stays, and then settles the
 * matter for this user in the store. The component draws nothing itself.
 */
import { usePathname } from 'expo-router'
import { useEffect, useRef } from 'react'

import { addressOf, NAMED_PAGES } from '@/core/pages'
import { showAlert } from '@/platform/device/alerts'
import { isWithinRoute } from '@/shell/guards/spaceRoutes'
import { useSession } from '@/store/session/session'
import { chooseShop, stayInShop } from '@/store/session/switching'
import { settleBusinessGuard, useBusinessGuard } from '@/store/views/prompts'
import type { ShopEntry } from '@/store/views/shops'

/**
 * Worked out once when the module loads, as the list of pages does not change while the app runs.
 */
const START_OF_WORK = NAMED_PAGES.filter(({ startsWork }) => startsWork).map(({ path }) => addressOf(path))

/** Asks, once in a run, somebody who starts to write in his own empty business whether he meant his employer's. */
export function BusinessGuard() {
  const proposed = useBusinessGuard()
  const userUid = useSession().user?.uid
  const path = usePathname()
  const hasAsked = useRef(false)

  useEffect(() => {
    if (!proposed || !userUid || hasAsked.current) return
    if (!START_OF_WORK.some((route) => isWithinRoute(path, route))) return
    // Set before the alert opens, so that a change of path or of the proposal cannot ask a second
    // time. A ref is enough, since nothing drawn depends on it.
    hasAsked.current = true
    askWhichBusiness(proposed, userUid)
  }, [proposed, userUid, path])

  return null
}

function askWhichBusiness({ uid, name }: Pick<ShopEntry, 'uid' | 'name'>, userUid: string): void {
  // Wraps a decision so that both buttons end in the same settling step, after the decision
  // itself.
  const settling = (decide: () => void) => () => {
    decide()
    settleBusinessGuard(userUid)
  }
  showAlert({
    title: `أنت تعمل أيضًا في «${name}». هل تقصد فتحه؟`,
    message: `النشاط المفتوح الآن هو نشاطك الخاص، وما تضيفه هنا لا يظهر في «${name}».`,
    needsAnswer: true,
    buttons: [
      { text: 'لا، أكمل هنا', style: 'cancel', onPress: settling(stayInShop) },
      { text: `افتح «${name}»`, onPress: settling(() => chooseShop(uid, name)) },
    ],
  })
}

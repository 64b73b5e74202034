/*
 * Stands in front of the pages and looks on the device for the books of the signed-in user. While
 * the search runs, and when it succeeds, the pages are drawn; otherwise a notice with a single
 * action takes their place. The verdict belongs to one uid and is dropped when the user changes.
 */
import { type PropsWithChildren, useEffect, useState } from 'react'
import { keepStorage, startAnew } from '@/platform/device/keeping'
import { hideSplash } from '@/platform/device/splash'
import { areBooksReadable, findBooks } from '@/platform/foundBooks'
import { DeadEnd } from '@/shell/DeadEnd'
import { useSession } from '@/store/session/session'
import { signOutUser } from '@/store/session/signOut'

type Loss = 'gone' | 'unreadable'

/** The books of many years take a while on a slow phone. When they do open, the notice gives way to them. */
const OPENS_WITHIN_MS = 60_000

/** In the place of every page when the device remembers its user and can't show him his books. */
export function BooksGate({ children }: PropsWithChildren) {
  const { user } = useSession()
  const loss = useLoss(user?.uid)
  // The notice may come before any page has hidden the splash, and would lie unseen beneath it.
  useEffect(() => {
    if (loss) hideSplash()
  }, [loss])

  if (loss === 'gone') {
    return (
      <DeadEnd
        picture="folder"
        title="لم نجد دفاترك على هذا الجهاز"
        body="الجهاز يتذكر حسابك، لكن ما حُفظ عليه قد مُسح. إن كنت تعمل على جهاز آخر أو متصفح آخر فدفاتره باقية فيه. وإلا فابدأ من جديد."
        action="ابدأ من جديد"
        onAction={() => void signOutUser()}
      />
    )
  }
  if (loss === 'unreadable') {
    return (
      <DeadEnd
        picture="locker"
        title="تعذّر فتح دفاترك"
        body="هي على هذا الجهاز، ولم يستطع قراءتها. أغلق نوافذ التطبيق الأخرى، وأفرغ بعض المساحة إن امتلأت الذاكرة، ثم حاول مجددًا. لا تحذف التطبيق ولا بيانات المتصفح."
        action="حاول مجددًا"
        onAction={() => void startAnew()}
      />
    )
  }
  return children
}

function useLoss(uid: string | undefined): Loss | undefined {
  const [loss, setLoss] = useState<Loss>()
  useEffect(() => {
    if (!uid) return
    let isWanted = true
    const giveUp = setTimeout(() => setLoss('unreadable'), OPENS_WITHIN_MS)
    void findBooks(uid).then(async (found) => {
      clearTimeout(giveUp)
      if (!isWanted) return
      // If the search ends after the time limit, 'kept' also wipes the 'unreadable' that the timer
      // had set.
      setLoss(found === 'kept' ? undefined : found)
      if (found !== 'kept') return
      void keepStorage()
      // Books that were found may still fail to open. The user can change during this wait, so
      // isWanted is asked once more.
      if (!(await areBooksReadable()) && isWanted) setLoss('unreadable')
    })
    return () => {
      isWanted = false
      clearTimeout(giveUp)
      // Without this the next user would begin with the notice meant for the last one.
      setLoss(undefined)
    }
  }, [uid])
  return loss
}

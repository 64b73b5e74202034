import { Redirect } from 'expo-router'

import { usePendingInvite } from '@/features/account/join/pendingInvite'
import { useSession } from '@/store/session/session'
import { Loading } from '@/ui/page/Loading'
import { Screen } from '@/ui/page/Screen'

/** Where the app opens. It waits for the session, and gives way to the page that is due. */
export function Index() {
  const { status } = useSession()
  const invite = usePendingInvite()
  if (status === 'loading') {
    return (
      <Screen>
        <Loading />
      </Screen>
    )
  }
  if (status === 'anon') return <Redirect href="/signin" />
  return <Redirect href={invite ? '/join' : '/home'} />
}

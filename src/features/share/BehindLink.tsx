import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'

import { EmptyState } from '@/ui/page/EmptyState'
import { Loading } from '@/ui/page/Loading'
import { Screen } from '@/ui/page/Screen'

type BehindLinkProps<Found> = {
  /** Gives nothing for a link that is closed. Key the element by the link. */
  open: () => Promise<Found | undefined>
  /** Why it may be closed. */
  closed: string
  children: (found: Found) => ReactNode
}

/** What a public link leads to, for somebody who may have no account and has never seen the app. */
export function BehindLink<Found>({ open, closed, children }: BehindLinkProps<Found>) {
  const [state, setState] = useState<'loading' | 'failed' | 'closed' | { readonly found: Found }>('loading')
  const [tries, setTries] = useState(0)
  const ask = useEffectEvent(open)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try asks again
  useEffect(() => {
    let isWanted = true
    setState('loading')
    ask().then(
      (found) => isWanted && setState(found ? { found } : 'closed'),
      () => isWanted && setState('failed'),
    )
    return () => {
      isWanted = false
    }
  }, [tries])

  if (state === 'loading') return <Loading />
  if (typeof state === 'object') return children(state.found)
  return (
    <Screen style={{ justifyContent: 'center' }}>
      {state === 'closed' ? (
        <EmptyState icon="lock" title="هذا الرابط مغلق" body={closed} />
      ) : (
        <EmptyState
          icon="zoom"
          title="تعذّر فتح المستند"
          body="تأكد من الاتصال وحاول مجددًا."
          action="حاول مجددًا"
          onAction={() => setTries(tries + 1)}
        />
      )}
    </Screen>
  )
}

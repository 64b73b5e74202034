/** What the service knows of the team's accounts, beyond their rows in the roster. */
import { useEffect, useState } from 'react'

import type { IsoTime } from '@/core/values/days'
import { askService } from './askService'

export type MemberDetails = {
  /** The ids of the account's sign-in providers. */
  readonly providers?: readonly string[]
  readonly email?: string
  readonly phone?: string
  readonly lastSignIn?: IsoTime
  /** The account is suspended. */
  readonly disabled?: boolean
  /** Whether the one who asked may set this person's password and number. Only the built-in service tells. */
  readonly managed?: boolean
}

export type People = { readonly [uid: string]: MemberDetails | undefined }

const NOBODY: People = {}

/** Empty until the first answer. Another `refreshKey` reads again; a read that fails changes nothing. */
export function useMemberDetails(shop: string | undefined, refreshKey: number | string = 0): People {
  const [people, setPeople] = useState(NOBODY)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key is there only to ask for another read
  useEffect(() => {
    if (!shop) return
    let isWanted = true
    askService<{ people: People }>(`/api/staff/details?shop=${encodeURIComponent(shop)}`).then(
      (answer) => isWanted && setPeople(answer.people ?? NOBODY),
      // The roster shows what it has.
      () => undefined,
    )
    return () => {
      isWanted = false
    }
  }, [shop, refreshKey])

  return people
}

/** The words for the ways in which a member signs in. */
export function signInMethods(details: MemberDetails | undefined): string[] {
  const hasGoogle = details?.providers?.includes('google.com')
  const hasApple = details?.providers?.includes('apple.com')
  const methods: string[] = []
  if (hasGoogle) methods.push('Google')
  if (hasApple) methods.push('Apple')
  // Either of those brings an address with it, which is no way in of its own.
  if (details?.email && !hasGoogle && !hasApple) methods.push('البريد')
  if (details?.phone) methods.push('رقم الهاتف')
  return methods
}

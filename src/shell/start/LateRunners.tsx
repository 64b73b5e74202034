import { type ComponentType, type PropsWithChildren, useEffect, useState } from 'react'
import { Platform } from 'react-native'

import { APP_BUILD } from '@/platform/device/appBuild'
import { isShotsBuild } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { useWhatsNew } from '@/store/views/prompts'
import { HeaderHelp } from '@/ui/page/tourSlots'

const TRY_AGAIN_MS = 10_000

const loadRunners = () => import('@/shell/runners/Runners').then(({ Runners }) => Runners)

const loadTourHelp = () =>
  import('@/features/onboarding/tours/TourHelpButton').then(({ TourHelpButton }) => TourHelpButton)

const loadUpdates = () => import('@/shell/runners/AppUpdates').then(({ AppUpdates }) => AppUpdates)

const loadNews = () =>
  import('@/features/onboarding/whatsNew/WhatsNewSheet').then(({ WhatsNewSheet }) => WhatsNewSheet)

/**
 * The runners write to the books, and so bring the operations of every area with them. A newcomer's first screen does
 * without: they are loaded once somebody is signed in, and asked for until they have arrived.
 */
export function LateRunners() {
  const isSignedIn = useSession().status === 'authed'
  const Runners = useLate(loadRunners, isSignedIn)
  return Runners ? <Runners /> : null
}

const IS_PHONE = Platform.OS !== 'web'

/**
 * What a phone does also while nobody is signed in: a version that may no longer run says so, and the last user's
 * notices stop. A browser has neither, but for the journey that gives it a version.
 */
export function LateUpdates() {
  const Updates = useLate(loadUpdates, IS_PHONE || APP_BUILD > 0)
  return Updates ? <Updates /> : null
}

/** The notes of a release are fetched only for somebody who has yet to see them. */
export function LateNews() {
  const News = useLate(loadNews, useWhatsNew().show && !isShotsBuild())
  return News ? <News /> : null
}

/** Gives every page header the button of its guided tour, which comes with the texts of them all. */
export function LateTourHelp({ children }: PropsWithChildren) {
  const Help = useLate(loadTourHelp, useSession().status === 'authed')
  return <HeaderHelp value={Help && <Help />}>{children}</HeaderHelp>
}

function useLate(load: () => Promise<ComponentType>, isNeeded: boolean): ComponentType | undefined {
  const [Loaded, setLoaded] = useState<ComponentType>()
  const isWanted = isNeeded && !Loaded

  useEffect(() => {
    if (!isWanted) return
    let isOver = false
    let timer: ReturnType<typeof setTimeout> | undefined
    function ask() {
      load().then(
        (loaded) => setLoaded(() => loaded),
        (error) => {
          console.warn('[shell] what works behind the pages did not arrive', error)
          if (!isOver) timer = setTimeout(ask, TRY_AGAIN_MS)
        },
      )
    }
    ask()
    return () => {
      isOver = true
      clearTimeout(timer)
    }
  }, [isWanted, load])

  return Loaded
}

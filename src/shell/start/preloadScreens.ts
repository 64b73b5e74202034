/**
 * A browser fetches each screen's script when the screen first opens. Fetching them ahead keeps the first
 * load small, and still lets every screen open at once, also after the line has dropped.
 */
import { ctx as routeFiles } from 'expo-router/_ctx'
import { useEffect } from 'react'
import { Platform } from 'react-native'

import { keepFiles, lookForNewVersion } from '@/platform/device/keeping'
import { useSession } from '@/store/session/session'

const LOADS_BY_ROUTE = Platform.OS === 'web'

/** Each leads to the next, so the router would fetch them one after another. */
const ON_THE_WAY_HOME = ['./(tabs)/_layout.tsx', './(tabs)/home.tsx']

/** What follows a newcomer's first steps. By name they would come last, and on a slow line he is there before them. */
const ON_THE_NEWCOMERS_ROAD = ['./join.tsx', './setup.tsx', './wallet-intro.tsx']

/** The first screen and its books go first, also on a slow phone. */
const HEAD_START_MS = 2_000

/** One that does not arrive is asked for again when its screen opens. */
async function preload(file: string): Promise<void> {
  try {
    await routeFiles(file)
  } catch (error) {
    console.warn('[shell] a screen did not preload', file, error)
  }
}

async function preloadAll(hasLine: () => boolean): Promise<void> {
  void lookForNewVersion()
  // One at a time, so that a screen which the user asks for meanwhile finds the line free.
  for (const file of [...ON_THE_NEWCOMERS_ROAD, ...routeFiles.keys()]) {
    if (!hasLine()) return
    await preload(file)
  }
  // Last, because the browser then has most of them at hand.
  await keepFiles()
}

/** Only for somebody who is signed in: a newcomer needs the line for his first screen's faces. Draws nothing. */
export function HomePreload() {
  const { status } = useSession()
  useEffect(() => {
    if (LOADS_BY_ROUTE && status === 'authed') for (const file of ON_THE_WAY_HOME) void preload(file)
  }, [status])
  return null
}

export function useScreenPreload(): void {
  const { online } = useSession()
  useEffect(() => {
    if (!LOADS_BY_ROUTE || !online) return
    let hasLine = true
    const timer = setTimeout(() => void preloadAll(() => hasLine), HEAD_START_MS)
    return () => {
      hasLine = false
      clearTimeout(timer)
    }
  }, [online])
}

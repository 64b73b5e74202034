import { router } from 'expo-router'

import { openLink } from '@/platform/device/links'
import { hasVideoPlayer, hasWebPlayer } from '@/platform/device/players'
import { publicOriginIfSet } from '@/store/service'
import { markWalkthroughSeen, walkthroughWatchUrl } from './films'

/** On its page, where this app can play films; it counts as watched once it is played there. */
export function openWalkthrough(id: string): void {
  if (hasVideoPlayer() || hasWebPlayer()) router.push({ pathname: '/walkthrough/[id]', params: { id } })
  else watchInBrowser(id)
}

/** Nothing tells the app what happens there, so the film counts as watched. */
export function watchInBrowser(id: string): void {
  markWalkthroughSeen(id)
  if (publicOriginIfSet()) void openLink(`${walkthroughWatchUrl(id)}&from=app`)
}

/** What is known of newer versions of the phone's app. It is asked for now and then, and a question that fails is nobody's trouble. */
import {
  type AppVersionInfo,
  parseAppVersion,
  readCachedVersion,
  shouldCheck,
  type UpdateVerdict,
  updateVerdict,
} from '@/core/messaging/appVersion'
import { APP_BUILD } from '@/platform/device/appBuild'
import { now } from '@/platform/device/clock'
import { openLink } from '@/platform/device/links'
import { inTime, sendToService } from '@/platform/service'
import { createCell, useCell } from '@/store/base/cell'
import { readKey, readPositiveKey, writeKey } from '@/store/base/deviceKeys'

const KEYS = {
  last: 'sabrel.appUpdate.last',
  checkedAt: 'sabrel.appUpdate.checkedAt',
  dismissed: 'sabrel.appUpdate.dismissed',
} as const

const ANSWER_LIMIT_MS = 10_000

type Known = { readonly info?: AppVersionInfo; readonly verdict: UpdateVerdict }

const knownOf = (info: AppVersionInfo | undefined): Known => ({
  info,
  verdict: updateVerdict(info, APP_BUILD, readPositiveKey(KEYS.dismissed)),
})

const known = createCell(knownOf(readCachedVersion(readKey(KEYS.last), APP_BUILD, now())?.info))

let isChecking = false

/** While the app may not run, it asks each time: the service may have changed its mind. */
export async function checkForUpdate(): Promise<void> {
  const at = now()
  const isForced = known.get().verdict.kind === 'mandatory'
  if (isChecking || APP_BUILD <= 0 || !shouldCheck(readPositiveKey(KEYS.checkedAt), at, isForced)) return

  isChecking = true
  try {
    // In nobody's name, and in a demo too: this is about the app, not about a business.
    const path = `/api/app/version?platform=android&build=${APP_BUILD}`
    const info = await inTime(async (signal) => {
      const response = await sendToService(path, { signal })
      return response.ok ? parseAppVersion(await response.json()) : undefined
    }, ANSWER_LIMIT_MS)
    if (!info) return
    writeKey(KEYS.last, JSON.stringify({ at, build: APP_BUILD, info }))
    writeKey(KEYS.checkedAt, String(at))
    known.set(knownOf(info))
  } catch {
    // The next return to the app asks again.
  } finally {
    isChecking = false
  }
}

/** Until a still newer one comes. */
function later(): void {
  const { info, verdict } = known.get()
  if (verdict.kind !== 'optional') return
  writeKey(KEYS.dismissed, String(verdict.info.latest))
  known.set(knownOf(info))
}

function open(): void {
  const { verdict } = known.get()
  if (verdict.kind !== 'none') void openLink(verdict.info.url)
}

export function useAppUpdate(): {
  readonly verdict: UpdateVerdict
  readonly later: () => void
  /** Leads to where the newest is to be had. */
  readonly open: () => void
} {
  return { verdict: useCell(known).verdict, later, open }
}

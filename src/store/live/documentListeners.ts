/** The listeners of the single documents in the snapshot: settings, remote configuration, a member's counters. */
import { keepUnchanged } from '@/core/records/unchanged'
import { publishedToolsOf } from '@/core/reports/publishedTools'
import { mergeSettings, type StoredSettings } from '@/core/settings/settings'
import { onSnapshot, sharedData } from '@/platform/database/database'
import type { DocumentData, DocumentReference, Unsubscribe } from '@/platform/database/types'
import { getData, publishData, type StoreSnapshot } from '@/store/state/snapshot'
import { noteContact } from '@/store/sync/progress'
import { counterDoc, refAt, settingsDoc } from '@/store/writes/paths'
import { getCurrentConfig, setCurrentConfig } from './currentConfig'
import { noteArrival } from './firstLoad'
import { noteFreshness } from './freshness'

/** `onKind` hears whether the business is a personal space, whenever its settings can tell. */
export function followSettings(shop: string, onKind: (isPersonal: boolean) => void): Unsubscribe {
  let stored: StoredSettings | undefined
  let isKindKnown = false

  return followDocument('settings', settingsDoc(shop), (data, isFromServer) => {
    noteContact(isFromServer)
    const previous = stored
    stored = keepUnchanged(previous, data)
    const hasChanged = stored !== previous

    // That the cache holds no settings says nothing about the business.
    if ((hasChanged || !isKindKnown) && (stored || isFromServer)) {
      isKindKnown = true
      onKind(stored?.businessType === 'personal')
    }
    if (hasChanged || !getData().settings) {
      publishChanged({ settings: mergeSettings(stored), hasStoredSettings: stored !== undefined })
    }
  })
}

export function followAppConfig(): Unsubscribe {
  return followDocument('config', refAt('config', 'app'), (data) => {
    setCurrentConfig(data)
    publishChanged({ appConfig: getCurrentConfig() })
  })
}

export function followAssistantTools(): Unsubscribe {
  return followDocument('assistantTools', refAt('config', 'assistantTools'), (data) => {
    const assistantTools = publishedToolsOf(data)
    if (assistantTools.length > 0 || getData().assistantTools) publishChanged({ assistantTools })
  })
}

export function followCounters(shop: string, me: string): Unsubscribe {
  return followDocument('counters', counterDoc(me, shop), (data, isFromServer) => {
    // Only the server can say that he has never numbered anything.
    if (data || isFromServer) publishChanged({ counters: data ?? null })
  })
}

/** `name` is what the first load and the freshness know it by, if they do. */
function followDocument(
  name: string,
  ref: DocumentReference,
  take: (data: DocumentData | undefined, isFromServer: boolean) => void,
): Unsubscribe {
  return onSnapshot(
    ref,
    { includeMetadataChanges: true },
    (snapshot) => {
      const isFromServer = !snapshot.metadata.fromCache
      take(sharedData(snapshot), isFromServer)
      noteFreshness(name, isFromServer)
      if (isFromServer) noteArrival(name)
    },
    () => {
      noteFreshness(name, false)
      noteArrival(name)
    },
  )
}

function publishChanged(parts: StoreSnapshot): void {
  const snapshot = getData()
  const names = Object.keys(parts) as (keyof StoreSnapshot)[]
  const before = Object.fromEntries(names.map((name) => [name, snapshot[name]]))
  const after = keepUnchanged(before, parts)
  if (after !== before) publishData(after)
}

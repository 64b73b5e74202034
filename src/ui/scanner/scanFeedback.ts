/** What the hand and the ear learn of a scan. Nothing here can fail, and nothing waits for it. */
import { vibrate } from '@/platform/device/haptics'
import { openSound, playPolitely, type Sound } from '@/platform/device/sounds'

type Outcome = 'ok' | 'miss'

let sounds: Readonly<Record<Outcome, Sound>> | undefined

function openSounds(): typeof sounds {
  try {
    sounds ??= {
      ok: openSound(require('@/ui/assets/sounds/scan-ok.wav')),
      miss: openSound(require('@/ui/assets/sounds/scan-miss.wav')),
    }
  } catch {
    // Without them the phone still trembles.
  }
  return sounds
}

/** For a screen that is about to scan: the first sound then comes as quickly as the others. */
export function prepareScanSound(): void {
  if (sounds) return
  playPolitely()
  openSounds()
}

export function releaseScanSound(): void {
  for (const sound of Object.values(sounds ?? {})) sound.release()
  sounds = undefined
}

export function scanFeedback(outcome: Outcome, withSound: boolean): void {
  vibrate(outcome === 'ok' ? 'light' : 'error')
  if (withSound) openSounds()?.[outcome].play()
}

export function saleFeedback(): void {
  vibrate('success')
}

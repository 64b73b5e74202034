/** Handing something to another app. */
import { copyText } from './clipboard'
import type { DeviceFile } from './files'

/** "copied" where there is no share sheet and the text went to the clipboard instead. */
export type ShareOutcome = 'shared' | 'copied' | 'dismissed' | 'failed'

export async function shareText(text: string): Promise<ShareOutcome> {
  if (!navigator.share) return (await copyText(text)) ? 'copied' : 'failed'
  try {
    await navigator.share({ text })
    return 'shared'
  } catch (error) {
    return error instanceof DOMException && error.name === 'AbortError' ? 'dismissed' : 'failed'
  }
}

/** The phone's share sheet; in a browser, a download. */
export async function shareFile(file: DeviceFile): Promise<void> {
  Object.assign(document.createElement('a'), { href: file.uri, download: file.name }).click()
}

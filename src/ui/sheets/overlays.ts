/** Whether anything lies over the page: a sheet, a picker, a menu or an alert. */
import { openAlerts } from '@/platform/device/alerts'

const overlays = new Set<symbol>()

/** Counts one more overlay until the returned function is called. Sheets do so by themselves. */
export function overlayOpened(): () => void {
  const overlay = Symbol()
  overlays.add(overlay)
  return () => {
    overlays.delete(overlay)
  }
}

export function anyOverlayOpen(): boolean {
  return overlays.size > 0 || openAlerts().length > 0
}

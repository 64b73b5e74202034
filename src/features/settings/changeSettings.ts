import { type SettingsPatch, saveSettings } from '@/books/frame/settings'
import { getCapabilities } from '@/store/team/capabilities'
import { alertRefusal } from '@/ui/notices/refusals'

/**
 * How a settings page saves. It tells of a failure itself; false means that nothing was saved.
 * The right is asked for here, because no guard covers a page while the role is still unknown.
 */
export async function changeSettings(patch: SettingsPatch): Promise<boolean> {
  if (!getCapabilities().manageSettings) return false
  try {
    await saveSettings(patch)
    return true
  } catch (error) {
    console.warn('[settings] a change was not saved', error)
    alertRefusal(error)
    return false
  }
}

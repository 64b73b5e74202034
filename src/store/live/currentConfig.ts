/** The remote configuration as it was last heard. Unlike the snapshot's copy it outlasts a switch of business. */

import { keepUnchanged } from '@/core/records/unchanged'
import { type AppConfig, DEFAULT_APP_CONFIG, mergeAppConfig } from '@/core/settings/appConfig'

let current = DEFAULT_APP_CONFIG

export function getCurrentConfig(): AppConfig {
  return current
}

export function setCurrentConfig(published: Partial<AppConfig> | undefined): void {
  current = keepUnchanged(current, mergeAppConfig(published))
}

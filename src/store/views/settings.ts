/** The business's settings, and what follows from its trade: its modules, its words, its kind of home. */

import { stationsOf } from '@/core/food/kitchen'
import { type AppConfig, DEFAULT_APP_CONFIG } from '@/core/settings/appConfig'
import { type BusinessSettings, DEFAULT_SETTINGS } from '@/core/settings/settings'
import { homeShapeOf } from '@/core/trade/businessTypes'
import { hasModule, type ModuleId, modulesFor } from '@/core/trade/modules'
import { wordsFor } from '@/core/trade/words'
import type { IsoDay } from '@/core/values/days'
import { anyDayLockProblem } from '@/core/values/refusal'
import { getData, type StoreSnapshot, useData } from '@/store/state/snapshot'
import { viewHook } from './view'

const settingsOf = ({ settings }: StoreSnapshot) => settings ?? DEFAULT_SETTINGS

/** For whoever asks once, outside of a component. */
export const settingsNow = () => settingsOf(getData())

const appConfigOf = ({ appConfig }: StoreSnapshot) => appConfig ?? DEFAULT_APP_CONFIG

/** The defaults while they load. Every sale moves a counter in them, so a list's rows do better with `useSetting`. */
export function useSettings(): BusinessSettings {
  return useData(settingsOf)
}

/** One field, which redraws its reader only when that field changes. */
export function useSetting<Key extends keyof BusinessSettings>(key: Key): BusinessSettings[Key] {
  return useData((snapshot) => settingsOf(snapshot)[key])
}

/** Why nothing of these days may change. A form says so before somebody fills it in, and its save would refuse it. */
export function usePeriodLock(...days: readonly (IsoDay | undefined)[]): string | undefined {
  return anyDayLockProblem(days, useSetting('booksClosedThrough')) ?? undefined
}

/** False while `useSettings` gives only the defaults. */
export const useSettingsLoaded = viewHook(({ hasSettings }) => hasSettings)

export function useAppConfig(): AppConfig {
  return useData(appConfigOf)
}

export const useModules = viewHook(({ settings }): readonly ModuleId[] => modulesFor(settings))

export const useHasModule = viewHook(({ settings }, id: ModuleId) => hasModule(settings, id))

export const useWords = viewHook(({ settings }) => wordsFor(settings))

export const useHomeShape = viewHook(({ settings }) => homeShapeOf(settings))

/** Never empty. */
export const useStations = viewHook(({ settings }) => stationsOf(settings))

/** What the makers of the app can set for every phone at once, without a new build. */

export type AppConfig = {
  /** The oldest build of each platform that may still be used. */
  readonly minBuild: { readonly ios: number; readonly android: number }
  readonly maintenance: { readonly on: boolean; readonly message: string }
  /** How long the trash keeps what was deleted. */
  readonly trashDays?: number
  readonly support?: { readonly whatsapp?: string }
  /** The number that support falls back on. */
  readonly platformWhatsApp?: string
}

export const DEFAULT_APP_CONFIG: AppConfig = {
  minBuild: { ios: 0, android: 0 },
  maintenance: { on: false, message: '' },
}

/** The published fields over the defaults. Fields that this version does not know pass through. */
export function mergeAppConfig(published?: Partial<AppConfig> | null): AppConfig {
  return { ...DEFAULT_APP_CONFIG, ...published }
}

/**
 * The number by which the shops tell one version of the phone's app from the next. A browser always runs the newest,
 * and has none; a journey may put one on its page.
 */

declare global {
  var appBuild: number | undefined
}

export const APP_BUILD: number = globalThis.appBuild ?? 0

import type * as Browser from './latestTexts'

/** The phone's own small texts outlive the app that wrote them, however it ends. */
export const lostTextsBack: typeof Browser.lostTextsBack = Promise.resolve(false)

export const writeThrough: typeof Browser.writeThrough = () => {}

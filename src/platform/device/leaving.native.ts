import type * as Browser from './leaving'

/** On a phone every way out of a page goes through the navigator, which asks by itself. */
export const holdPage: typeof Browser.holdPage = () => () => undefined

export const holdTab: typeof Browser.holdTab = () => () => undefined

export const stepBack: typeof Browser.stepBack = () => false

import type * as Browser from './tabs'

/** An installed app begins at its first page, and runs once. */
export const reloadedPath: typeof Browser.reloadedPath = () => undefined

export const isReloadedPage: typeof Browser.isReloadedPage = () => false

export const claim: typeof Browser.claim = () => () => undefined

export const claimedElsewhere: typeof Browser.claimedElsewhere = async () => new Set()

export const inOneTab: typeof Browser.inOneTab = (_name, start) => start()

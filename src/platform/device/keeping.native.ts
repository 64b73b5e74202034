import { reloadAppAsync } from 'expo'

import type * as Browser from './keeping'

/** An installed app has its files, and its storage is nobody else's. */
export const keepFiles: typeof Browser.keepFiles = async () => {}

export const whenFilesKept: typeof Browser.whenFilesKept = (then) => then()

export const keepStorage: typeof Browser.keepStorage = async () => {}

export const startAnew: typeof Browser.startAnew = () => reloadAppAsync().then(() => true)

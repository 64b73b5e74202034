/** What a build for screenshots loads at its start. Nothing else imports it, so that the browser can fetch it apart. */
import { restoreDemo, startDemo, startLoadDemo, stopDemo } from './demoController'

/** For the scripts that drive such a build: no page offers these. */
Object.assign(globalThis, { sabrelDemo: { startDemo, startLoadDemo, stopDemo } })

export { restoreDemo }

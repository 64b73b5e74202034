/** Notices that the web service sends to this phone. A browser takes none. */
import { NO_PUSH, type Push } from './noPush'

export const push: Push = NO_PUSH

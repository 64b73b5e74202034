import { NO_PROVIDER } from './noProvider'
import type { ProviderSignIn } from './types'

/** Only an iPhone offers it. */
export const appleSignIn: ProviderSignIn = NO_PROVIDER

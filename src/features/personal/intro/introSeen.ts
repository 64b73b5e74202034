/** Whether the user of this device has been told of the personal space: by its introduction, or by the home's card. */
import { readFlagKey, writeFlagKey } from '@/store/base/deviceKeys'

export const WALLET_INTRO_KEY = 'wallet.intro.seen'

export const wasIntroSeen = () => readFlagKey(WALLET_INTRO_KEY)

export const markIntroSeen = () => writeFlagKey(WALLET_INTRO_KEY)

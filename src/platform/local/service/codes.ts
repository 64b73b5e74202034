/** Codes of six digits that prove an e-mail address or a phone number. Each works once, for a short while. */
import { now } from '@/platform/device/clock'
import { sha256Hex } from '@/platform/device/random'
import { forgetAttempts, HOUR_MS, type Limit, MINUTE_MS } from '@/platform/local/accounts/attempts'
import { DIGITS, randomText } from '@/platform/local/accounts/randomText'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { requireWithin } from './caller'
import { ServiceRefusal } from './endpoint'

export const RESEND_SECONDS = 30

const CODE_LIFE_MS = 10 * MINUTE_MS

const MOST_GUESSES = 5

const CODES_SENT: Limit = { name: 'code', most: 5, periodMs: HOUR_MS }

type SentCode = {
  readonly hash: string
  readonly sentTo: string
  readonly sentAt: number
  readonly guessesLeft: number
}

/** `holder` is whose code it is: an address, or a uid. He has one at a time. */
const pathOf = (holder: string) => `codes/for-${encodeURIComponent(holder)}`

const hashOf = (holder: string, code: string) => sha256Hex(`${holder}:${code}`)

function sentCodeOf(holder: string): Promise<SentCode | undefined> {
  return privilegedDb.read((documents) => documents.get(pathOf(holder)) as SentCode | undefined)
}

export async function hasCode(holder: string): Promise<boolean> {
  return (await sentCodeOf(holder)) !== undefined
}

/** Makes a new code in place of the last. The caller delivers it. */
export async function issueCode(holder: string, sentTo: string): Promise<string> {
  const last = await sentCodeOf(holder)
  const retryAfter = last ? Math.ceil(RESEND_SECONDS - (now() - last.sentAt) / 1000) : 0
  // A wait longer than the whole pause means that the clock was set back.
  if (retryAfter > 0 && retryAfter <= RESEND_SECONDS)
    throw new ServiceRefusal(429, 'too_soon', { retryAfter })
  await requireWithin(CODES_SENT, holder)

  const code = randomText(6, DIGITS)
  const sent: SentCode = {
    hash: await hashOf(holder, code),
    sentTo,
    sentAt: now(),
    guessesLeft: MOST_GUESSES,
  }
  await privilegedDb.transact((documents) => documents.set(pathOf(holder), sent))
  return code
}

/** Answers where the code had been sent, or refuses. */
export async function spendCode(holder: string, code: string): Promise<string> {
  if (!/^\d{6}$/.test(code)) throw new ServiceRefusal(400, 'invalid')
  const hash = await hashOf(holder, code)

  // The refusal is thrown outside, or the wrong guess would be undone with it.
  const outcome = await privilegedDb.transact((documents) => {
    const sent = documents.get(pathOf(holder)) as SentCode | undefined
    if (!sent) return new ServiceRefusal(400, 'no_code')
    if (now() - sent.sentAt >= CODE_LIFE_MS) return new ServiceRefusal(400, 'expired')
    if (sent.guessesLeft === 0) return new ServiceRefusal(429, 'too_many')
    if (sent.hash === hash) {
      documents.delete(pathOf(holder))
      return sent.sentTo
    }
    const attemptsLeft = sent.guessesLeft - 1
    documents.update(pathOf(holder), { guessesLeft: attemptsLeft })
    return new ServiceRefusal(400, 'wrong_code', { attemptsLeft })
  })
  if (outcome instanceof ServiceRefusal) throw outcome

  await forgetAttempts(CODES_SENT, holder)
  return outcome
}

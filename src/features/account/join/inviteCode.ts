/** An invite's code: eight Latin capitals and digits, shown in two groups of four. */
import { publicOrigin } from '@/store/service'

export const INVITE_CODE_LENGTH = 8

const CODE_IN_LINK = /[?&]code=([A-Za-z\d-]+)/

/** What is left of a text once it is in capitals and without other signs. It may have any length. */
export function normaliseCode(text: string | null | undefined): string {
  return (text ?? '').toUpperCase().replace(/[^A-Z\d]/g, '')
}

/** The code in a bare code or in a whole invite link, or null. */
export function parseScanned(text: string | null | undefined): string | null {
  const code = normaliseCode(text?.match(CODE_IN_LINK)?.[1] ?? text)
  return code.length === INVITE_CODE_LENGTH ? code : null
}

export function prettyCode(code: string): string {
  return code.length === INVITE_CODE_LENGTH ? `${code.slice(0, 4)}-${code.slice(4)}` : code
}

export function inviteLink(code: string): string {
  return `${publicOrigin()}/join/?code=${code}`
}

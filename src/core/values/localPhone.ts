/** Libyan numbers arrive as "+218…", and are shown as they are dialled at home. */
const LIBYA = '+218'
const LIBYAN_MOBILE = /^\+2189\d{8}$/

/** Any other text comes back as it is. */
export function localPhone(phone: string): string {
  return phone.startsWith(LIBYA) ? `0${phone.slice(LIBYA.length)}` : phone
}

/** Of a number with its country code. */
export function isLibyanMobile(phone: string): boolean {
  return LIBYAN_MOBILE.test(phone)
}

/** For a number that is to receive a code: only a mobile one is rewritten. */
export function localMobile(phone?: string | null): string {
  return phone && isLibyanMobile(phone) ? localPhone(phone) : (phone ?? '')
}

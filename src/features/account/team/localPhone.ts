const LIBYA = '+218'

/** A Libyan number as it is dialled at home. Any other text comes back as it is. */
export function localPhone(phone: string): string {
  return phone.startsWith(LIBYA) ? `0${phone.slice(LIBYA.length)}` : phone
}

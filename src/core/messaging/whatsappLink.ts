/** Links that open a WhatsApp chat with a message already written. */
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import { urlText } from '@/core/values/urlText'

const SHORTEST_LOCAL_NUMBER = 8

/** With a "+" in front, a number names its country itself. A copied one may begin with unseen marks. */
const NAMES_ITS_COUNTRY = /^\D*\+\D*[1-9]/

/** The number with its country code and nothing but digits; null when it is too short to be one. */
export function toWhatsAppNumber(text: string, countryCode = '218'): string | null {
  const typed = toLatinDigits(text)
  // Some write the 0 of a local number after the country code too.
  const localZero = new RegExp(`^((?:00)?${countryCode})0+(?=\\d{${SHORTEST_LOCAL_NUMBER}})`)
  const digits = digitsOnly(typed).replace(localZero, '$1')
  if (digits.startsWith('00')) return digits.slice(2) || null
  if (NAMES_ITS_COUNTRY.test(typed) && digits.length >= SHORTEST_LOCAL_NUMBER) return digits
  if (digits.startsWith(countryCode) && digits.length >= countryCode.length + SHORTEST_LOCAL_NUMBER)
    return digits

  const local = digits.replace(/^0+/, '')
  return local.length >= SHORTEST_LOCAL_NUMBER ? countryCode + local : null
}

/** Without a usable number, WhatsApp asks whom to send it to. */
export function whatsappLink(text: string, phone?: string | null): string {
  return `https://wa.me/${toWhatsAppNumber(phone ?? '') ?? ''}?text=${urlText(text)}`
}

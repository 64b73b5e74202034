/** How the app's support is reached on WhatsApp. Without a published number it is not. */

import { cleanText } from '@/core/records/record'
import type { AppConfig } from '@/core/settings/appConfig'
import { toWhatsAppNumber, whatsappLink } from './whatsappLink'

type Numbers = Pick<AppConfig, 'support' | 'platformWhatsApp'>

/** With its country code, and nothing but digits. */
export function supportNumber({ support, platformWhatsApp = '' }: Numbers): string | undefined {
  return toWhatsAppNumber(cleanText(support?.whatsapp) ?? platformWhatsApp) ?? undefined
}

export function helpContactUrl(config: Numbers, text: string): string | undefined {
  const number = supportNumber(config)
  // Without "00" a number abroad would be taken for a local one, and given a second country code.
  return number && whatsappLink(text, `00${number}`)
}

import { whatsappLink } from '@/core/messaging/whatsappLink'
import type { FactLine } from '@/core/parties/facts'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { urlText } from '@/core/values/urlText'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

type Reach = { readonly label: string; readonly icon: FlatIconName; readonly link: string }

/** How the party is reached by what the line tells. */
export function reachOf({ kind, value }: Pick<FactLine, 'kind' | 'value'>): Reach | undefined {
  switch (kind) {
    case 'phone':
      return {
        label: `اتصال بـ ${value}`,
        icon: 'phone-calling',
        link: `tel:${toLatinDigits(value).replace(/[^\d+]/g, '')}`,
      }
    case 'whatsapp':
      return { label: 'محادثة واتساب', icon: 'chat-round-line', link: whatsappLink('', value) }
    case 'email':
      // A stored address may hold "?" or "&", which would add recipients or a text to the message.
      return {
        label: `رسالة إلى ${value}`,
        icon: 'letter',
        link: `mailto:${urlText(value).replaceAll('%40', '@')}`,
      }
    default:
      return undefined
  }
}

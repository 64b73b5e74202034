/*
 * Checks that the help link prefers the support number, falls back to the platform's when that is
 * blank, and is undefined without either.
 */
import { helpContactUrl } from './supportContact'

it.each([
  { config: { support: { whatsapp: '0911111111' }, platformWhatsApp: '0922222222' }, to: '218911111111' },
  { config: { support: { whatsapp: ' ' }, platformWhatsApp: '0922222222' }, to: '218922222222' },
  { config: { platformWhatsApp: '0021620123456' }, to: '21620123456' },
  { config: {}, to: undefined },
])('writes to $to', ({ config, to }) => {
  expect(helpContactUrl(config, 'a b')).toBe(to && `https://wa.me/${to}?text=a%20b`)
})

/*
 * Checks that reachOf converts and strips phone digits, escapes what could extend an email, and
 * gives plain text no link.
 */
import { reachOf } from './reach'

it.each([
  { kind: 'phone', value: '+٢١٨ 91-234', link: 'tel:+21891234' },
  { kind: 'email', value: 'a.b@mail.ly', link: 'mailto:a.b@mail.ly' },
  { kind: 'email', value: 'a@b.ly?bcc=x@y.ly&body=1', link: 'mailto:a@b.ly%3Fbcc%3Dx@y.ly%26body%3D1' },
  { kind: 'text', value: 'نص', link: undefined },
] as const)('reaches a $kind of $value at $link', ({ link, ...fact }) =>
  expect(reachOf(fact)?.link).toBe(link),
)

/*
 * Runs the public link functions against the built-in test backend, with one invoice as the
 * document to share. A link is made, remembered on the device, opened as a visitor and revoked,
 * both through the module and behind its back. The remaining tests cover the refusal while a
 * member is viewed and the text that is shared.
 */
import { anInvoice } from '@/core/sales/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { callService } from '@/platform/local/testing/testBackend'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import {
  fetchPublicDocument,
  fetchPublicLink,
  knownPublicLink,
  publicLinkFor,
  publicLinkMessage,
  publicLinkUrl,
  revokePublicLink,
} from './links'

// Only the origin is replaced, so that whole addresses can be compared; the other settings stay
// real.
jest.mock('@/platform/settings', () => ({
  ...jest.requireActual('@/platform/settings'),
  APP_ORIGIN: 'https://example.com',
}))

beforeEach(async () => {
  await openTestBusiness({ invoices: [anInvoice({ id: 'sale' })] })
  await writesAnswered()
})

it('remembers a link until it is revoked, also where somebody else did that', async () => {
  const link = await publicLinkFor('invoice', 'sale')
  expect(link.url).toBe(`https://example.com/d/?t=${link.token}`)
  expect(knownPublicLink('invoice', 'sale')).toMatchObject({ token: link.token, url: link.url })
  expect(await fetchPublicDocument(link.token)).toMatchObject({ doc: { kind: 'invoice' } })

  await revokePublicLink(link)
  expect(knownPublicLink('invoice', 'sale')).toBeUndefined()
  expect(await fetchPublicDocument(link.token)).toBeUndefined()
  // The service no longer has this token, and its 404 counts as revoked.
  await expect(revokePublicLink(link)).resolves.toBeUndefined()

  const another = await publicLinkFor('invoice', 'sale')
  // Deleted directly at the service, so the device still remembers the token until
  // `fetchPublicLink` is told that there is none.
  await callService(`DELETE /api/links/${another.token}`)
  expect(knownPublicLink('invoice', 'sale')).toBeDefined()
  expect(await fetchPublicLink('invoice', 'sale')).toBeUndefined()
  expect(knownPublicLink('invoice', 'sale')).toBeUndefined()
})

it('makes none in the name of a member who is being viewed', async () => {
  startViewAs(aMembership())
  await expect(publicLinkFor('invoice', 'sale')).rejects.toThrow()
})

it('writes the address under the caption, if there is one', () => {
  expect(publicLinkUrl('a/b')).toBe('https://example.com/d/?t=a%2Fb')
  expect(publicLinkMessage(' فاتورة ', 'https://x')).toBe('فاتورة\nhttps://x')
  expect(publicLinkMessage('  ', 'https://x')).toBe('https://x')
})

/*
 * Tests uploading, sharing and forgetting files, and who may do each, against the test backend.
 * Uploads go out as raw bytes under the token of whoever is signed in, so the order of sign-ups
 * decides who is asking. Records that tie a file to a purchase or a stamp are written straight to
 * the database.
 */
import { FILE_MAX_BYTES } from '@/core/attachments/fileTypes'
import { aZip, bytesOf } from '@/core/attachments/testing/files'
import { DAY_MS } from '@/core/values/days'
import { keptFile } from '@/platform/device/keptFiles'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { callService, resetBackend, signUp, signUpMember } from '@/platform/local/testing/testBackend'
import { sendToService } from '@/platform/service'
import { getFirebaseAuth } from '@/platform/signIn/auth'

beforeEach(resetBackend)

/**
 * Sends a Blob through `sendToService`, and puts the HTTP status beside the answer's fields so
 * that one comparison covers both.
 */
async function upload(content: string, name = 'file', shop?: string) {
  const token = await getFirebaseAuth().currentUser?.getIdToken()
  // Without `shop` no X-Shop header is sent, and the caller then acts in his own business.
  const headers = { Authorization: `Bearer ${token}`, 'x-name': name, ...(shop && { 'X-Shop': shop }) }
  const body = new Blob([bytesOf(content)])
  const answer = await sendToService('/api/docs/upload', { method: 'POST', headers, body })
  return { status: answer.status, ...(await answer.json()) }
}

// The last content is five characters longer than FILE_MAX_BYTES, and its PDF heading does not
// help it: the size is checked before the type.
it.each([
  { file: 'nothing', content: '', answer: { status: 400, error: 'empty' } },
  { file: 'a program', content: 'MZ\x90\0', answer: { status: 415, error: 'bad_type' } },
  {
    file: 'macros',
    content: aZip('[Content_Types].xml', 'word/document.xml', 'word/vbaProject.bin'),
    answer: { status: 415, error: 'macros' },
  },
  {
    file: 'too much',
    content: `%PDF-${' '.repeat(FILE_MAX_BYTES)}`,
    answer: { status: 413, error: 'too_large' },
  },
])('refuses $file', async ({ content, answer }) => {
  await signUp()
  expect(await upload(content)).toEqual(answer)
})

it('keeps the files of one business from the members of another', async () => {
  const owner = await signUp()
  const { path } = await upload('%PDF-1')
  await signUp()
  expect(await upload('%PDF-2', 'file', owner.uid)).toEqual({ status: 403, error: 'not_a_member' })
  // This call names no business, so the caller is in his own, and the path begins with another's
  // uid.
  expect(await callService(`GET /api/docs/file?path=${path}`)).toEqual({ error: 'forbidden' })
})

it('opens a file for a week to whoever has its link, which only those who may see the file can make', async () => {
  const owner = await signUp()
  const { path, sha256 } = await upload('%PDF-1')
  // An upload makes no record, and a file without one is answered as not found. The link can be
  // made only once this row carries the digest.
  await privilegedDb.transact((documents) =>
    documents.set(`users/${owner.uid}/documents/d`, { id: 'd', sha256, refs: ['purchase:1'] }),
  )
  const share = (shop?: string) => callService('POST /api/docs/share', { path, name: 'عقد.pdf' }, shop)
  const { url } = await share()
  // The token is what follows "=" in the address. No Authorization header goes with it.
  const open = () => sendToService(`/api/docs/shared/${url?.split('=')[1]}`)
  const answer = await open()
  expect(await answer.text()).toBe('%PDF-1')
  expect(decodeURIComponent(answer.headers.get('x-name') ?? '')).toBe('عقد.pdf')

  // The new member is now the one signed in, and his role does not let him see the document of a
  // purchase.
  await signUpMember(owner.uid)
  expect(await share(owner.uid)).toEqual({ error: 'forbidden' })
  // Taken after the link was made, so this moment is at or past its expiry, and a link ends at the
  // very moment it expires.
  const nextWeek = Date.now() + 7 * DAY_MS
  jest.spyOn(Date, 'now').mockReturnValue(nextWeek)
  expect((await open()).status).toBe(404)
  jest.restoreAllMocks()
})

it('lets no cashier delete the picture of a stamp', async () => {
  const owner = await signUp()
  const { id } = await callService('POST /api/assets', { dataUrl: 'data:image/png;base64,iVBORw0K' })
  await privilegedDb.transact((documents) =>
    documents.set(`users/${owner.uid}/stamps/s`, { id: 's', assetId: id }),
  )
  await signUpMember(owner.uid)
  expect(await callService(`DELETE /api/assets/${id}`, undefined, owner.uid)).toEqual({ error: 'forbidden' })
})

it('forgets the files with their business', async () => {
  const owner = await signUp()
  const { sha256 } = await upload('%PDF-1')
  // Shows that the bytes were there, or their absence after the deletion would prove nothing.
  expect(await keptFile('service', `${owner.uid}/${sha256}`)).toBeDefined()
  await callService('DELETE /api/account')
  expect(await keptFile('service', `${owner.uid}/${sha256}`)).toBeUndefined()
})

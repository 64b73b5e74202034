/*
 * Follows attached files from the device to the service and back, in a test business that is
 * opened anew before each test. Files go in through `attachBytes` or `attachFiles`, which wait a
 * limited time for an upload pass; the tests then compare the record in the books, the upload
 * queue and the usage that the service reports. Trouble is staged by cutting the database line or
 * by spying on `sendToService`, and the spies are undone after each test. Where bytes must come
 * from the service, the copies on the device are removed first, since opening a file prefers them.
 */
import { attachBytes, attachFiles } from '@/books/attachments/attachFiles'
import { linkDocument, markReady, retieDocuments } from '@/books/attachments/documentRecords'
import { documentUsage } from '@/books/attachments/documentService'
import { deleteDocument, loadDocumentBlob, retryDocument } from '@/books/attachments/openDocument'
import { flushPendingDocuments } from '@/books/attachments/uploadPass'
import { dropUpload, uploadQueue } from '@/books/attachments/uploadQueue'
import { bytesOf } from '@/core/attachments/testing/files'
import type { Attachment, RecordRef } from '@/core/records/attachment'
import { readBytes, writeTemporaryFile } from '@/platform/device/files'
import { keptFile, removeKeptFiles } from '@/platform/device/keptFiles'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import * as service from '@/platform/service'
import { setDemoFlag } from '@/store/demo/demoMode'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { setActiveShop, shopUid } from '@/store/writes/paths'

jest.mock('@/platform/device/share', () => ({ shareFile: jest.fn() }))

const PDF = 'application/pdf'

let shop: string

beforeEach(async () => {
  ;({ shop } = await openTestBusiness())
})

afterEach(() => jest.restoreAllMocks())

/**
 * Equal texts give equal bytes and so one digest, on which the test with two `same` files builds.
 */
const aPdf = (text: string) => bytesOf(`%PDF-1.4 ${text}`)

async function attach(text: string, refs: readonly RecordRef[] = []): Promise<Attachment> {
  const result = await attachBytes(aPdf(text), `${text}.pdf`, PDF, refs)
  if (!result?.ok) throw new Error(result?.reason)
  // Read only after the upload pass, which changes the status, path and digest. Later changes need
  // another `recordOf`.
  return recordOf(result.id)
}

function recordOf(id: string): Attachment {
  const record = storedRow('documents', id)
  if (!record) throw new Error('There is no record')
  return record
}

async function contentOf(record: Attachment): Promise<string> {
  return new TextDecoder().decode(await readBytes(await loadDocumentBlob(record)))
}

/** The service answers these uploads, and only these, with a failure of its own. */
function stumbleOver(name: string): jest.SpyInstance {
  // Taken before the spy is set: looked up inside the mock, the name would lead back to the mock
  // itself.
  const { sendToService } = service
  return jest.spyOn(service, 'sendToService').mockImplementation(async (path, request) => {
    const isBad = new Headers(request?.headers).get('x-name') === encodeURIComponent(name)
    return isBad ? new Response('{}', { status: 500 }) : sendToService(path, request)
  })
}

it('sends a file, keeps it by its digest, and fetches it again when the copy here is gone', async () => {
  // The reference given twice is stored once, because `currentRefs` cleans the list before the
  // record is written.
  const record = await attach('receipt', ['expense:1', 'expense:1', 'supplier:2'])
  expect(record).toMatchObject({ status: 'ready', kind: 'pdf', refs: ['expense:1', 'supplier:2'] })
  expect(record.path).toBe(`${shop}/${record.sha256}.pdf`)
  expect(uploadQueue()).toEqual([])
  expect(await keptFile('pending', `${record.id}.pdf`)).toBeUndefined()

  expect(await contentOf(record)).toBe('%PDF-1.4 receipt')
  // The first opening left a copy here. Without it, the second has to ask the service.
  await removeKeptFiles('copies')
  expect(await contentOf(record)).toBe('%PDF-1.4 receipt')
})

it('keeps files without a line, opens them, and sends them in their order when it returns', async () => {
  await setDatabaseLine({ state: 'unreachable' })
  const first = await attach('first')
  const second = await attach('second')
  expect([first.status, second.status]).toEqual(['pending', 'pending'])
  // The record has no path yet, so the bytes can only come from the file waiting on the device.
  expect(await contentOf(first)).toBe('%PDF-1.4 first')

  await setDatabaseLine({ state: 'reachable' })
  const sent = jest.spyOn(service, 'sendToService')
  await flushPendingDocuments()
  const names = sent.mock.calls.map(([, request]) => new Headers(request?.headers).get('x-name'))
  expect(names).toEqual(['first.pdf', 'second.pdf'])
  expect(getData().documents?.map(({ status }) => status)).toEqual(['ready', 'ready'])
})

it('lets no file at which the service stumbles hold up the others', async () => {
  stumbleOver('bad.pdf')
  const bad = await attach('bad')
  const good = await attach('good')
  // The second attachment ran a pass of its own, so the record of the bad file is read again.
  expect([recordOf(bad.id).status, good.status]).toEqual(['pending', 'ready'])
  jest.restoreAllMocks()
  await flushPendingDocuments()
  expect(recordOf(bad.id).status).toBe('ready')
})

it('sends a file again whose answer the line has swallowed, after the others, and it is kept once', async () => {
  const { inTime, sendToService } = service
  // Only the first call is given 500. The promise below never settles, so nothing but a limit can
  // end that wait.
  jest.spyOn(service, 'inTime').mockImplementationOnce((ask) => inTime(ask, 500))
  const sent = jest.spyOn(service, 'sendToService').mockImplementationOnce(async (path, request) => {
    // The service gets the file before the answer is lost, so the second sending meets bytes it
    // already has.
    await sendToService(path, request)
    return new Promise(() => {})
  })
  const swallowed = await attach('swallowed')
  expect(swallowed.status).toBe('pending')
  await attach('other')
  const names = sent.mock.calls.map(([, request]) => new Headers(request?.headers).get('x-name'))
  expect(names).toEqual(['swallowed.pdf', 'other.pdf', 'swallowed.pdf'])
  expect(recordOf(swallowed.id).status).toBe('ready')
  // Three sendings, but two files: the repeated one is not counted again.
  expect(await documentUsage()).toMatchObject({ files: 2 })
})

it('keeps the bytes for as long as one record carries them', async () => {
  const [one, other] = [await attach('same'), await attach('same')]
  // Two records share one digest, so the usage is the size of one file and not twice that.
  expect(await documentUsage()).toMatchObject({ files: 1, used: one.size })
  await deleteDocument(one)
  await removeKeptFiles('copies')
  expect(await contentOf(other)).toBe('%PDF-1.4 same')
  await deleteDocument(other)
  expect(await documentUsage()).toMatchObject({ files: 0, used: 0 })
})

it('leaves no bytes behind of a document that is deleted while it is sent', async () => {
  const { sendToService } = service
  jest.spyOn(service, 'sendToService').mockImplementation(async (path, request) => {
    const answer = await sendToService(path, request)
    const [waiting] = getData().documents ?? []
    // The deletion falls between the service's answer and `markReady`, so the record goes before
    // it could be told where its bytes lie.
    if (path.endsWith('/upload') && waiting) await deleteDocument(waiting)
    return answer
  })
  // Not through `attach`, which would throw on finding no record at the end.
  await attachBytes(aPdf('regretted'), 'a.pdf', PDF, [])
  expect(getData().documents).toEqual([])
  expect(uploadQueue()).toEqual([])
  expect(await documentUsage()).toMatchObject({ files: 0 })
})

it('leaves alone what another tab has sent meanwhile', async () => {
  const { sendToService } = service
  jest.spyOn(service, 'sendToService').mockImplementation(async (path, request) => {
    const answer = await sendToService(path, request)
    const [waiting] = uploadQueue()
    if (path.endsWith('/upload') && waiting) {
      // A response body can be read only once, and the upload that waits for this answer still
      // needs it.
      await markReady(shop, waiting.id, await answer.clone().json())
      await dropUpload(waiting.id)
    }
    return answer
  })
  const record = await attach('raced')
  // The pass that comes second must neither spoil the finished record nor delete the bytes it
  // points to.
  expect(record.status).toBe('ready')
  expect(await documentUsage()).toMatchObject({ files: 1 })
})

it('sends a deletion later that found no line', async () => {
  const record = await attach('old')
  await setDatabaseLine({ state: 'unreachable' })
  // The record goes at once. The request to delete its bytes fails, and `deleteBytes` puts it on
  // the waiting list.
  await deleteDocument(record)
  expect(getData().documents).toEqual([])

  await setDatabaseLine({ state: 'reachable' })
  await writesAnswered()
  // The returning line alone does not remove the bytes; the next pass sends the waiting deletion.
  expect(await documentUsage()).toMatchObject({ files: 1 })
  await flushPendingDocuments()
  expect(await documentUsage()).toMatchObject({ files: 0 })
})

it('holds on to a file for which there is no room, until the user tries again', async () => {
  const setQuota = (quota: number) =>
    privilegedDb.transact((documents) => documents.set(`storedFiles/${shop}`, { quota }))
  // The file has 14 bytes: too many for a quota of 5, and well within the 1,000 set later.
  await setQuota(5)
  const refused = await attach('large')
  expect(refused).toMatchObject({ status: 'failed', error: 'quota' })
  expect(await contentOf(refused)).toBe('%PDF-1.4 large')

  await setQuota(1_000)
  await flushPendingDocuments()
  // Room alone changes nothing: a pass leaves a failed entry as it is until `retryDocument` queues
  // it again.
  expect(recordOf(refused.id).status).toBe('failed')
  await retryDocument(refused)
  expect(recordOf(refused.id)).toMatchObject({ status: 'ready' })
  expect(recordOf(refused.id).error).toBeUndefined()
})

it('puts nothing into a business that was opened while the files were prepared', async () => {
  // `attachFiles` pins the business before its first await, so the switch on the next line comes
  // while the file is being prepared, and the check after that refuses it.
  const attaching = attachFiles([await writeTemporaryFile('a.pdf', PDF, aPdf('late'))], [])
  setActiveShop('another-business')
  expect(await attaching).toMatchObject([{ ok: false, reason: expect.stringContaining('نشاط آخر') }])
  setActiveShop(shop)
  expect([shopUid(), getData().documents, uploadQueue()]).toEqual([shop, [], []])
})

it('sends nothing from a demo, whose books do not hold the records', async () => {
  await setDatabaseLine({ state: 'unreachable' })
  const record = await attach('waiting')
  await setDatabaseLine({ state: 'reachable' })
  setDemoFlag(true)
  await flushPendingDocuments()
  setDemoFlag(false)
  expect(uploadQueue()).toHaveLength(1)
  expect(await contentOf(record)).toBe('%PDF-1.4 waiting')
})

it('does not hand a file to a member who may not see its records', async () => {
  const record = await attach('cost', ['purchase:1'])
  // With a copy still on the device, the file would open without the service being asked.
  await removeKeptFiles('copies')
  await continueAs('cashier')
  // `requestFile` reports a refusal as `offline` too, as it does every answer without a whole
  // file.
  await expect(contentOf(record)).rejects.toThrow('offline')
})

it('opens half a download as nothing, and asks again', async () => {
  const record = await attach('whole')
  const broken = jest.spyOn(service, 'sendToService').mockResolvedValue(new Response('half', { status: 502 }))
  await expect(contentOf(record)).rejects.toThrow('offline')
  // The failure came before a copy was kept, so the next opening fetches the file afresh.
  broken.mockRestore()
  expect(await contentOf(record)).toBe('%PDF-1.4 whole')
})

it('ties a photo that is still on its way to the record under which its draft was saved', async () => {
  const first = await attach('first', ['expense:draft'])
  // Not awaited, so that the move below overtakes it. The first record is rewritten by
  // `retieDocuments`; this one gets the new reference from `currentRefs` when it is written.
  const second = attach('second', ['expense:draft', 'supplier:1'])
  await retieDocuments('expense:draft', 'expense:saved')
  expect(recordOf(first.id).refs).toEqual(['expense:saved'])
  expect((await second).refs).toEqual(['expense:saved', 'supplier:1'])
})

it('ties a document to twenty records at most', async () => {
  const { id } = await attach('busy', ['invoice:0'])
  await linkDocument(
    id,
    Array.from({ length: 30 }, (_, place): RecordRef => `invoice:${place}`),
  )
  // `invoice:0` is tied already, so the 30 references make 30 different ones and not 31, of which
  // 20 stay.
  expect(recordOf(id).refs).toHaveLength(20)
})

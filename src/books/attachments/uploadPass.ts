/**
 * Sending what waits on this device, oldest first, one file at a time. A pass that is cut short leaves the rest to the
 * next one, which comes when the app returns to the front, somebody signs in, or the server is heard again.
 */
import { documentErrorText, retryable } from '@/core/attachments/documentErrors'
import type { DocumentErrorCode } from '@/core/records/attachment'
import type { RecordId } from '@/core/records/record'
import { urlText } from '@/core/values/urlText'
import { discardFile, fileBody } from '@/platform/device/files'
import { watchForeground } from '@/platform/device/foreground'
import { keptFile } from '@/platform/device/keptFiles'
import { inTime, OutOfTime, sendToService, uploadLimit } from '@/platform/service'
import { getFirebaseAuth, isFirebaseConfigured, onAuthStateChanged } from '@/platform/signIn/auth'
import { isDemo } from '@/store/demo/demoMode'
import { onFreshChange } from '@/store/live/freshness'
import { readNearestDoc } from '@/store/live/reads'
import { viewingAs } from '@/store/writes/viewAs'
import { markProblem, markReady, rowGone } from './documentRecords'
import { answerOf, authHeaders, type UploadAnswer } from './documentService'
import { deleteBytes, flushDeletes } from './fileDeletes'
import { type DocumentQueueEntry, dropUpload, putUpload, queuedUpload, uploadsOf } from './uploadQueue'

type NextStep = 'next' | 'stop'

/** The service stumbled over them, or the line swallowed them. They go last, or one would hold up the others for ever. */
const troublesome = new Set<RecordId>()

let running: Promise<void> | undefined
let isAskedAgain = false

/** Ends when nothing is being sent any more. It never fails: what did not get through stays. */
export function flushPendingDocuments(): Promise<void> {
  isAskedAgain = true
  running ??= passes()
  return running
}

async function passes(): Promise<void> {
  while (isAskedAgain) {
    isAskedAgain = false
    try {
      await flushOnce()
    } catch (error) {
      console.warn('[attachments] a pass was cut short', error)
    }
  }
  running = undefined
}

async function flushOnce(): Promise<void> {
  const uid = getFirebaseAuth().currentUser?.uid
  // A demo's books hold none of these records, which would so pass for deleted; a viewer may not write them.
  const mayRun = () => !isDemo() && !viewingAs() && getFirebaseAuth().currentUser?.uid === uid
  if (!uid) return

  const entries = uploadsOf(uid)
  const isTroublesome = ({ id }: DocumentQueueEntry) => troublesome.has(id)
  const inOrder = [...entries.filter((entry) => !isTroublesome(entry)), ...entries.filter(isTroublesome)]
  for (const entry of inOrder) {
    if (!mayRun() || (await send(entry)) === 'stop') return
  }
  if (mayRun()) await flushDeletes(uid)
}

async function send(entry: DocumentQueueEntry): Promise<NextStep> {
  const { id, shop, by } = entry
  if (await rowGone(shop, id)) {
    await dropUpload(id)
    return 'next'
  }
  const answer = await upload(entry)
  if (answer && !queuedUpload(id) && !(await rowGone(shop, id, readNearestDoc))) {
    // Another tab of the browser was faster, and has put the record right.
    return 'next'
  }
  if (answer === 'no file') {
    await markProblem(shop, id, 'not_here', 'failed')
    await dropUpload(id)
    return 'next'
  }
  if (!answer) return 'stop'

  // Deleted while it was on its way: its bytes would take room for ever.
  if (await rowGone(shop, id, readNearestDoc)) {
    await dropUpload(id)
    if (answer.ok) await deleteBytes({ shop, by, id, sha256: answer.value.sha256 })
    return 'next'
  }
  return settle(entry, answer)
}

/** Nothing when no answer came. */
async function upload({
  id,
  shop,
  file,
  mime,
  name,
}: DocumentQueueEntry): Promise<UploadAnswer | 'no file' | undefined> {
  const held = await keptFile('pending', file)
  if (!held) return 'no file'
  try {
    // One that is given up and arrives after all is no second file: the service keeps files by their digest.
    return await inTime(async (signal) => {
      const headers = { ...(await authHeaders(shop)), 'Content-Type': mime, 'x-name': urlText(name) }
      const request = { method: 'POST', headers, body: await fileBody(held), signal }
      const response = await sendToService('/api/docs/upload', request)
      return answerOf(response.status, await response.text())
    }, uploadLimit(held.size))
  } catch (error) {
    if (error instanceof OutOfTime) troublesome.add(id)
    return undefined
  } finally {
    discardFile(held)
  }
}

async function settle(entry: DocumentQueueEntry, answer: UploadAnswer): Promise<NextStep> {
  const { id, shop } = entry
  if (answer.ok) {
    await markReady(shop, id, answer.value)
    await dropUpload(id)
    troublesome.delete(id)
    return 'next'
  }
  const { error } = answer
  if (retryable(error)) {
    if (error === 'disk_low') await markProblem(shop, id, error, 'pending')
    if (error === 'server') troublesome.add(id)
    return 'stop'
  }
  await markProblem(shop, id, error, 'failed')
  if (isCuredByUser(error)) putUpload({ ...entry, state: 'failed', reason: documentErrorText(error) })
  else await dropUpload(id)
  return 'next'
}

/** He can make room, or be given the right, and send the same file again. */
const isCuredByUser = (error: DocumentErrorCode) => error === 'quota' || error === 'forbidden'

/** Returns the function that stops it. */
export function startDocumentSync(): () => void {
  if (!isFirebaseConfigured()) return () => {}
  const run = () => void flushPendingDocuments()
  const stops = [
    watchForeground((isInFront) => isInFront && run()),
    onAuthStateChanged(getFirebaseAuth(), (user) => user && run()),
    onFreshChange(run),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}

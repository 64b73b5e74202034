/** The stream on which a real client sends its batches. A refusal ends it, and the client opens another. */
import {
  type WriteRequest,
  WriteResponse,
} from '@firestore-emulator/proto/dist/google/firestore/v1/firestore'
import { WriteResult } from '@firestore-emulator/proto/dist/google/firestore/v1/write'
import type { ServerDuplexStream } from '@grpc/grpc-js'

import { applyBatch, type Sender } from '@/platform/local/database/draft'
import { pathOf } from '@/platform/local/database/paths'
import type { DocumentServer } from '@/platform/local/database/server'
import { fieldAt } from '@/platform/local/database/values/value'
import { fieldPathFrom, wireTime, wireValue, writeFrom } from './messages'
import { grpcStatusOf } from './status'
import type { Versions } from './versions'

/** The client only hands it back. */
const STREAM_TOKEN = Uint8Array.of(1)

export function serveWrites(
  stream: ServerDuplexStream<WriteRequest, WriteResponse>,
  server: DocumentServer,
  versions: Versions,
  sender: Sender,
): void {
  // One at a time: the client sends again all that followed a refused batch.
  let isOpen = Promise.resolve(true)

  async function answer(request: WriteRequest): Promise<boolean> {
    try {
      if (request.writes.length > 0) stream.write(await commit(request, server, versions, sender))
      else if (request.database !== '') stream.write(new WriteResponse({ stream_token: STREAM_TOKEN }))
      return true
    } catch (error) {
      stream.emit('error', grpcStatusOf(error))
      return false
    }
  }

  stream.on('data', (request: WriteRequest) => {
    isOpen = isOpen.then((goesOn) => goesOn && answer(request))
  })
  stream.on('end', () => void isOpen.then((goesOn) => goesOn && stream.end()))
}

async function commit(
  request: WriteRequest,
  server: DocumentServer,
  versions: Versions,
  sender: Sender,
): Promise<WriteResponse> {
  const written = await server.perform((draft) => {
    const at = versions.next()
    return request.writes.map((message) => {
      const write = writeFrom(message)
      applyBatch(draft, [write], at, sender)
      const data = draft.get(write)?.data ?? {}
      const transformed = message.update_transforms.map(({ field_path }) =>
        wireValue(fieldAt(data, fieldPathFrom(field_path)) ?? null),
      )
      return { path: pathOf(write), transformed }
    })
  })
  return new WriteResponse({
    stream_token: STREAM_TOKEN,
    // Listeners are told the same version. A write that changes nothing leaves it, as they hear nothing of that.
    write_results: written.map(
      ({ path, transformed }) =>
        new WriteResult({ update_time: wireTime(versions.of(path)), transform_results: transformed }),
    ),
    commit_time: wireTime(versions.next()),
  })
}

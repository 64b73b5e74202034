/**
 * For tests only: the built-in database behind Firebase's own protocol, on the loopback address, so
 * that real clients can sync with each other through it. It believes every token that it is shown.
 */
import { UnimplementedFirestoreService } from '@firestore-emulator/proto/dist/google/firestore/v1/firestore'
import { type Metadata, Server, ServerCredentials } from '@grpc/grpc-js'

import type { AccessRules, Caller, PrivilegedDatabase } from '@/platform/local/database/accessRules'
import { Cache } from '@/platform/local/database/client/cache'
import type { LogHome } from '@/platform/local/database/log/logHome'
import { memoryHome } from '@/platform/local/database/log/memoryHome'
import { pathOf } from '@/platform/local/database/paths'
import { privilegedAccess } from '@/platform/local/database/privileged'
import { DocumentServer } from '@/platform/local/database/server'
import { ListenStream } from './listenStream'
import { Versions } from './versions'
import { serveWrites } from './writeStream'

export type Loopback = {
  readonly port: number
  /** For setting up and looking at what the server holds; listening clients hear of its writes. */
  readonly documents: PrivilegedDatabase
  /** Cuts every line. Starting again with the same port and home is a restart. */
  stop(): Promise<void>
}

type Settings = { readonly port?: number; readonly home?: LogHome; readonly rules?: AccessRules }

export async function startLoopback({
  port = 0,
  home = memoryHome(),
  rules,
}: Settings = {}): Promise<Loopback> {
  const server = new DocumentServer(home)
  await server.complete

  const versions = new Versions()
  const listenStreams = new Set<ListenStream>()
  // The server tells only which documents changed; a copy that lags by one turn knows what they held before.
  const told = new Cache(server.documents)
  told.fill()
  server.observe((changed) => {
    const changes = told.rebuild(changed, [])
    versions.noteChanged(changes.flatMap(({ before, after }) => after ?? before ?? []).map(pathOf))
    if (changes.length > 0) for (const stream of listenStreams) stream.follow(changes)
  })

  const grpc = new Server({ 'grpc.max_receive_message_length': -1 })
  const { Listen, Write } = UnimplementedFirestoreService.definition
  grpc.addService(
    { Listen, Write },
    {
      Listen(call: ConstructorParameters<typeof ListenStream>[0]) {
        const stream = new ListenStream(call, told.table, versions, {
          caller: callerOf(call.metadata),
          rules,
        })
        listenStreams.add(stream)
        call.on('close', () => listenStreams.delete(stream))
      },
      Write(call: Parameters<typeof serveWrites>[0]) {
        serveWrites(call, server, versions, { caller: callerOf(call.metadata), rules })
      },
    },
  )

  return {
    port: await bind(grpc, port),
    documents: privilegedAccess(server),
    async stop() {
      grpc.forceShutdown()
      await server.idle()
    },
  }
}

function bind(grpc: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    grpc.bindAsync(`127.0.0.1:${port}`, ServerCredentials.createInsecure(), (error, bound) =>
      error ? reject(error) : resolve(bound),
    )
  })
}

function callerOf(metadata: Metadata): Caller | null {
  const payload = metadata.get('authorization')[0]?.toString().split('.')[1]
  if (!payload) return null
  const claims = JSON.parse(Buffer.from(payload, 'base64url').toString())
  return { uid: claims.sub, claims, authTime: claims.auth_time * 1000 }
}

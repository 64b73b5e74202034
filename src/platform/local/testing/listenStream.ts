/** The stream on which a real client watches its queries, which the wire calls targets. */
import {
  TargetChangeTargetChangeType as Happening,
  type ListenRequest,
  ListenResponse,
  type Target,
  TargetChange,
} from '@firestore-emulator/proto/dist/google/firestore/v1/firestore'
import { DocumentChange, DocumentDelete } from '@firestore-emulator/proto/dist/google/firestore/v1/write'
import { Status } from '@firestore-emulator/proto/dist/google/rpc/status'
import type { ServerDuplexStream } from '@grpc/grpc-js'

import { permissionDenied } from '@/platform/local/database/databaseError'
import type { DocChange, DocumentTable } from '@/platform/local/database/documents'
import type { Sender } from '@/platform/local/database/draft'
import { judgeRead } from '@/platform/local/database/guard'
import { type Address, pathOf } from '@/platform/local/database/paths'
import { LiveQuery } from '@/platform/local/database/queries/liveQuery'
import type { QuerySpec } from '@/platform/local/database/queries/query'
import { queryFrom, wireDocument, wireTime } from './messages'
import { grpcStatusOf } from './status'
import type { Versions } from './versions'

type Stream = ServerDuplexStream<ListenRequest, ListenResponse>

/** It says nothing: a client that comes back with one is told to start over, and gets everything again. */
const RESUME_TOKEN = Uint8Array.of(1)

/**
 * Serves all targets of one client over a single connection. A request adds or removes a target,
 * `follow` passes on later changes, and each batch ends with a consistent point. Every target is
 * judged by the rights of the same sender.
 */
export class ListenStream {
  private readonly stream: Stream
  private readonly table: DocumentTable
  private readonly versions: Versions
  private readonly sender: Sender
  /**
   * Keyed by the id that the client chose. The query is kept beside its live result because
   * `follow` has to judge it again.
   */
  private readonly targets = new Map<number, { readonly query: QuerySpec; readonly live: LiveQuery }>()
  /**
   * Taken from each request, as document names on the wire begin with it.
   */
  private database = ''

  constructor(stream: Stream, table: DocumentTable, versions: Versions, sender: Sender) {
    this.stream = stream
    this.table = table
    this.versions = versions
    this.sender = sender
    // A request either adds a target or removes one, so whatever is not an addition is read as a
    // removal.
    stream.on('data', (request: ListenRequest) => {
      this.database = request.database
      if (request.has_add_target) this.add(request.add_target)
      else this.remove(request.remove_target)
    })
    // Without targets a later `follow` writes nothing, which matters once this side of the stream
    // has ended too.
    stream.on('end', () => {
      this.targets.clear()
      stream.end()
    })
  }

  /**
   * A change may also have taken away the right to a query, so each is judged again before
   * anything of it is sent. Deleting the current entry while a Map is being walked does not
   * disturb the rest.
   */
  follow(changes: readonly DocChange[]): void {
    for (const [id, { query, live }] of this.targets) {
      if (!this.isAllowed(query)) {
        this.remove(id, permissionDenied())
        continue
      }
      // A document of type 'removed' has left the result but may still exist; `sendDocument` tells
      // the two apart.
      for (const { type, doc } of live.follow(changes)?.changes ?? []) {
        this.sendDocument(doc, id, type !== 'removed')
      }
    }
    // One point after all targets, so a change that touches several queries reaches the listeners
    // together.
    if (this.targets.size > 0) this.sendConsistentPoint()
  }

  /**
   * The client depends on this order: the target is acknowledged, its documents follow, CURRENT
   * says that the result is complete, and the consistent point lets it be shown.
   */
  private add(target: Target): void {
    const id = target.target_id
    try {
      const query = queryFrom(target)
      if (!this.isAllowed(query)) throw permissionDenied()
      const live = new LiveQuery(query, this.table)
      this.targets.set(id, { query, live })

      this.sendTargetChange(Happening.ADD, id)
      // A client that resumes still holds an earlier result. RESET makes it drop that, since the
      // whole result is sent again.
      if (target.resume_type !== 'none') this.sendTargetChange(Happening.RESET, id)
      for (const doc of live.result.toArray()) this.sendDocument(doc, id, true)
      this.sendTargetChange(Happening.CURRENT, id)
      this.sendConsistentPoint()
    } catch (error) {
      // A query that cannot be read or is not allowed ends only its own target, with the cause;
      // the stream and the other targets go on.
      this.remove(id, error)
    }
  }

  /**
   * Also the answer to the client's own request to stop, in which case there is no cause.
   */
  private remove(id: number, error?: unknown): void {
    this.targets.delete(id)
    const cause = error ? new Status(grpcStatusOf(error)) : undefined
    const change = new TargetChange({ target_change_type: Happening.REMOVE, target_ids: [id], cause })
    this.stream.write(new ListenResponse({ target_change: change }))
  }

  private isAllowed(query: QuerySpec): boolean {
    return judgeRead(query, this.sender, this.table).isAllowed
  }

  /**
   * The data comes from the table as it is now, not from the change. That gives three messages: a
   * deletion, a document that belongs to the target, or one that exists but no longer matches.
   */
  private sendDocument(address: Address, id: number, isInResult: boolean): void {
    const path = pathOf(address)
    const name = `${this.database}/documents/${path}`
    const version = this.versions.of(path)
    const data = this.table.get(address)?.data
    if (!data) {
      const deletion = new DocumentDelete({
        document: name,
        removed_target_ids: [id],
        read_time: wireTime(version),
      })
      this.stream.write(new ListenResponse({ document_delete: deletion }))
      return
    }
    // The target id stands in just one of the two lists, which tells the client whether the
    // document joins or leaves the result.
    const place = isInResult ? { target_ids: [id] } : { removed_target_ids: [id] }
    const change = new DocumentChange({ document: wireDocument(name, data, version), ...place })
    this.stream.write(new ListenResponse({ document_change: change }))
  }

  private sendTargetChange(happening: Happening, id: number): void {
    const change = new TargetChange({
      target_change_type: happening,
      target_ids: [id],
      resume_token: RESUME_TOKEN,
    })
    this.stream.write(new ListenResponse({ target_change: change }))
  }

  /** Only at such a point does the client tell its listeners anything. */
  private sendConsistentPoint(): void {
    // Without a type and target ids the message means no change and speaks for all targets at
    // once. Each point takes the next version as its read time.
    const change = new TargetChange({ resume_token: RESUME_TOKEN, read_time: wireTime(this.versions.next()) })
    this.stream.write(new ListenResponse({ target_change: change }))
  }
}

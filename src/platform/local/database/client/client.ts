/**
 * The app's side of the built-in database: reads, listeners and writes of the signed-in user, over a
 * line that can be switched off. Calls take effect in their order, also those made before the log is read.
 * Only listeners, which hear of a write whenever it comes, may overtake one that waits for the rest of the log.
 */
import type { AccessRules, CallerSource } from '@/platform/local/database/accessRules'
import { DatabaseError, permissionDenied } from '@/platform/local/database/databaseError'
import type { DocChange, DocumentTable, Scope } from '@/platform/local/database/documents'
import { isOutdated, judgeRead, type Verdict } from '@/platform/local/database/guard'
import type { Address } from '@/platform/local/database/paths'
import { matchesIn, onlyAddressOf, type QuerySpec } from '@/platform/local/database/queries/query'
import type { DocumentServer } from '@/platform/local/database/server'
import type { Write } from '@/platform/local/database/writes/write'
import { Cache } from './cache'
import { afterDelayOf, LINE_ADDRESS, type Line, REACHABLE, UNREACHABLE } from './line'
import { type Answer, Listener, type Subscriber } from './listener'
import { type Call, WaitingCalls } from './waitingCalls'
import { WriteQueue } from './writeQueue'

/** Without it, anybody may do anything. */
export type Access = { readonly rules: AccessRules; readonly callers: CallerSource }

type ReadSource = 'server or cache' | 'server' | 'cache'

export class DatabaseClient {
  readonly type = 'firestore'
  private readonly server: DocumentServer
  private readonly access: Access | undefined
  private readonly cache: Cache
  private readonly queue: WriteQueue
  private readonly listeners = new Set<Listener>()
  /** What changed on the server while it was out of reach. */
  private readonly missed: Address[] = []
  private readonly opened: Promise<void>
  private readonly untilOpened = new WaitingCalls()
  private readonly untilComplete = new WaitingCalls()
  private switchedLine = REACHABLE
  private unsavedSwitches = 0
  private isNetworkEnabled = true

  /** Clients are tabs of one phone, and share what waits to be sent, unless a test names another `phone`. */
  constructor(server: DocumentServer, access?: Access, phone?: string) {
    this.server = server
    this.access = access
    this.cache = new Cache(server.documents)
    this.queue = new WriteQueue(server, access?.rules, () => this.line, phone)
    this.opened = server.opened.then(
      () => this.open(),
      (error) => this.untilOpened.end(error),
    )
    server.complete.then(
      () => this.untilComplete.end(),
      (error) => this.untilComplete.end(error),
    )
  }

  get line(): Line {
    return this.isNetworkEnabled ? this.switchedLine : UNREACHABLE
  }

  /** Takes effect at once, and ends when it would outlast a reload. */
  setLine(line: Line): Promise<void> {
    return this.call((resolve, reject) => {
      this.switchedLine = line
      this.unsavedSwitches++
      this.server.submit({
        run: (draft) => draft.put(LINE_ADDRESS, { ...line }),
        done: (failure) => {
          this.unsavedSwitches--
          if (failure) reject(failure)
          else resolve()
        },
      })
      this.lineChanged()
    })
  }

  /** Unlike the switch, this holds for one tab until it closes. */
  setNetworkEnabled(isEnabled: boolean): Promise<void> {
    return this.call((resolve) => {
      this.isNetworkEnabled = isEnabled
      this.lineChanged()
      resolve()
    })
  }

  write(writes: readonly Write[]): Promise<void> {
    const caller = this.access?.callers.current() ?? null
    return this.call((resolve, reject) => {
      if (writes.length === 0) return resolve()
      const batch = this.queue.add(writes, caller, (failure) => (failure ? reject(failure) : resolve()))
      this.tellListeners(this.cache.echo(batch))
    })
  }

  read(query: QuerySpec, source: ReadSource): Promise<Answer> {
    return new Promise((resolve, reject) => {
      const answer = () => {
        try {
          resolve(this.answer(query, source, this.cache.table))
        } catch (error) {
          reject(error as Error)
        }
      }
      const run = () => (source === 'cache' ? answer() : afterDelayOf(this.line, answer))
      const call = { run, fail: reject }
      this.whenOpen(call, () => {
        // It must see the writes that were made before it.
        if (this.untilComplete.isEmpty) this.whenRead([query], query, call)
        else this.untilComplete.add(call)
      })
    })
  }

  /** Nothing where a read would answer as soon, or where unsent writes lie over what was read. */
  async readLatest(query: QuerySpec): Promise<Answer | undefined> {
    await this.opened
    const isTouched = this.queue.batches.size > 0 || !this.untilComplete.isEmpty
    const table = isTouched ? undefined : await this.server.readLatest(query)
    if (!table) return undefined
    await new Promise<void>((run, fail) => this.whenRead([], query, { run, fail }))
    return this.answer(query, 'cache', table)
  }

  listen(query: QuerySpec, subscriber: Subscriber): () => void {
    const listener = new Listener(query, subscriber)
    let isWanted = true
    const start = () => {
      if (!isWanted || !this.admit(listener)) return
      this.listeners.add(listener)
      this.noteAnswer(query, this.isOffline)
      listener.start(this.cache.table, this.isOffline)
    }
    const call = { run: () => afterDelayOf(this.line, start), fail: (error: Error) => listener.fail(error) }
    this.whenOpen(call, () => this.whenRead([query], query, call))

    return () => {
      isWanted = false
      listener.stop()
      this.listeners.delete(listener)
    }
  }

  /** Each event is queued as a step when its write is made, and this waits one step behind them. */
  async waitForListeners(): Promise<void> {
    await this.opened
    if (this.untilComplete.isEmpty) return
    await new Promise<void>((resolve) => this.untilComplete.add({ run: resolve, fail: () => resolve() }))
  }

  /** The server stores its jobs in order, so an empty one ends behind all writes, sent or still in the outbox. */
  waitForDevice(): Promise<void> {
    return this.call((resolve, reject) => void this.server.perform(() => {}).then(resolve, reject))
  }

  waitForPendingWrites(): Promise<void> {
    return this.call((resolve) => void this.queue.drained().then(resolve))
  }

  private get isOffline(): boolean {
    return this.line.state === 'unreachable'
  }

  private call<Result = void>(
    run: (resolve: (result: Result) => void, reject: (error: Error) => void) => void,
  ): Promise<Result> {
    return new Promise((resolve, reject) => {
      const call = { run: () => run(resolve, reject), fail: reject }
      this.whenOpen(call, () => this.untilComplete.add(call))
    })
  }

  private whenOpen({ fail }: Call, run: () => void): void {
    this.untilOpened.add({ run, fail })
  }

  /** Runs it when every collection has been read that lies in these scopes, or that the rules ask about the query. */
  private whenRead(scopes: readonly Scope[], query: QuerySpec, call: Call): void {
    const reading = this.server.isComplete ? undefined : this.readingOf(scopes.concat(this.groundsOf(query)))
    if (reading) reading.then(() => this.whenRead(scopes, query, call), call.fail)
    else call.run()
  }

  private groundsOf(query: QuerySpec): Scope[] {
    return this.judge(query).grounds.map(({ address }) => ({ ...address, isGroup: false }))
  }

  private readingOf(scopes: readonly Scope[]): Promise<void> | undefined {
    for (const scope of scopes) {
      const reading = this.server.whenMoreIsRead(scope)
      if (reading) return reading
    }
    return undefined
  }

  private open(): void {
    this.cache.fill()
    this.switchedLine = this.savedLine()
    this.queue.resume()
    this.refresh([])
    this.server.observe((changed) => this.serverChanged(changed))
    this.server.observeReading((collection) => this.collectionRead(collection))
    this.access?.callers.subscribe(() => this.judgeAgain(() => true))
    if (this.server.isComplete) this.untilComplete.end()
    this.untilOpened.end()
  }

  /** What waits to be sent was laid over documents that were not there yet. */
  private collectionRead(collection: string): void {
    this.cache.add(collection)
    const writes = [...this.queue.batches].flatMap((batch) => batch.writes)
    const written = writes.filter((write) => write.collection === collection)
    this.tellListeners(this.cache.rebuild(written, this.queue.batches))
  }

  private savedLine(): Line {
    return (this.server.documents.get(LINE_ADDRESS)?.data as Line | undefined) ?? REACHABLE
  }

  private serverChanged(changed: readonly Address[]): void {
    const isSwitched =
      this.unsavedSwitches === 0 && changed.some(({ collection }) => collection === LINE_ADDRESS.collection)
    if (isSwitched) this.switchedLine = this.savedLine()
    this.queue.follow(changed)
    this.refresh(changed)
    if (isSwitched) this.queue.lineChanged()
  }

  private lineChanged(): void {
    this.refresh([])
    this.queue.lineChanged()
  }

  /** Brings cache and listeners up to date with the server, as far as the line allows. */
  private refresh(changedOnServer: readonly Address[]): void {
    const { documents } = this.server
    let stale = this.queue.takeTouched()
    if (this.isOffline) {
      for (const address of changedOnServer) this.missed.push(address)
    } else {
      stale = stale.concat(this.missed.splice(0), changedOnServer)
      // A right that was taken away ends its listeners before they could see what came with that.
      this.judgeAgain(({ verdict }) => verdict !== undefined && isOutdated(verdict, documents))
    }
    this.tellListeners(this.cache.rebuild(stale, this.queue.batches))
  }

  private tellListeners(changes: readonly DocChange[]): void {
    const { isOffline } = this
    for (const listener of this.listeners) listener.follow(changes, isOffline)
  }

  private answer(query: QuerySpec, source: ReadSource, table: DocumentTable): Answer {
    const fromCache = source === 'cache' || this.isOffline
    if (fromCache && !this.canAnswerAlone(query, source)) {
      throw new DatabaseError('unavailable', 'The server was not reached, and the cache cannot answer.')
    }
    // Also from the cache: unlike a real one it holds the books of everybody who uses this device.
    if (!this.judge(query).isAllowed) throw permissionDenied()
    this.noteAnswer(query, fromCache)
    const result = matchesIn(query, table, query.limit)
    return { result, pendingCount: result.count((doc) => doc.isPending), fromCache }
  }

  /** That a document is missing, the cache says only to one who asked for no more than the cache's word. */
  private canAnswerAlone(query: QuerySpec, source: ReadSource): boolean {
    if (source === 'server') return false
    const address = onlyAddressOf(query)
    if (!address || this.cache.table.get(address)) return true
    return source === 'cache' && this.cache.knowsMissing(address)
  }

  private noteAnswer(query: QuerySpec, fromCache: boolean): void {
    const address = onlyAddressOf(query)
    if (address && !fromCache) this.cache.noteServerAnswer(address)
  }

  private judge(query: QuerySpec): Verdict {
    const caller = this.access?.callers.current() ?? null
    return judgeRead(query, { caller, rules: this.access?.rules }, this.server.documents)
  }

  private admit(listener: Listener): boolean {
    listener.verdict = this.judge(listener.query)
    if (!listener.verdict.isAllowed) listener.fail(permissionDenied())
    return listener.verdict.isAllowed
  }

  private judgeAgain(isInDoubt: (listener: Listener) => boolean): void {
    for (const listener of this.listeners) {
      if (isInDoubt(listener) && !this.admit(listener)) this.listeners.delete(listener)
    }
  }
}

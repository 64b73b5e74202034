/**
 * The server's side of the built-in database: the documents that the log holds, and no others.
 * Memory follows the log and never runs ahead of it. Work is done in turns: each takes the tabs' lock,
 * reads what other tabs have added, and stores all the jobs that wait with one trip to the disk.
 */
import { startPausing } from '@/platform/device/inPieces'
import { storageError } from './databaseError'
import { DocumentTable, type Scope, stateAt } from './documents'
import { Draft } from './draft'
import { type LoggedDoc, loggedDoc } from './log/loggedDoc'
import type { LogHome } from './log/logHome'
import type { Address } from './paths'
import type { QuerySpec } from './queries/query'
import { Reading } from './reading'

export type Job = {
  /** What it leaves in the draft becomes one entry of the log. If it throws, nothing does. */
  readonly run: (draft: Draft) => void
  /** Called when the documents show the outcome, just before the observers hear of it. */
  readonly done: (failure?: Error) => void
}

/** Hears which documents changed: those of another tab's writes, and after every turn those of its jobs. */
type Observer = (changed: readonly Address[]) => void

/** Hears of each collection that was too large to be read before the database opened. */
type ReadingObserver = (collection: string) => void

/** A larger batch is an import, which brings whole documents. */
const MOST_EDITED_DOCS = 100

/** Stands where the log still holds deleted documents that nobody may read any more. */
export const ERASURE: Address = { collection: '__erasure__', id: 'due' }

type Outcome = { readonly job: Job; readonly entry?: readonly LoggedDoc[]; readonly failure?: Error }

export class DocumentServer {
  readonly documents = new DocumentTable()
  /** Ends when documents can be read, but for those of collections that `whenMoreIsRead` waits for. */
  readonly opened: Promise<void>
  /** Ends when all have been read. Only then does a job run. Like `opened`, it fails when the storage refuses. */
  readonly complete: Promise<void>
  private readonly home: LogHome
  private readonly reading: Reading
  private readonly onLoss: ((lostDocs: number) => void) | undefined
  private readonly observers = new Set<Observer>()
  private readonly readingObservers = new Set<ReadingObserver>()
  private waiting: Job[] = []
  private lastTurn: Promise<void>
  private isTurnDue = false
  /** Those that are on or wait for one. Two at once would write over each other. */
  private openTurns = 0

  /** `onLoss` hears how many documents were found damaged, or 0 where that cannot be told. */
  constructor(home: LogHome, onLoss?: (lostDocs: number) => void) {
    this.home = home
    this.reading = new Reading(home, this.documents)
    this.onLoss = onLoss
    // Reading needs no lock, so a start waits for no other tab, and leaving it asks no question.
    this.opened = this.reading.begin().catch(failWithStorage)
    this.complete = this.opened.then(() => this.readRest())
    // Whoever uses the database hears of a failure; one that nobody uses has nobody to tell.
    this.lastTurn = this.complete.catch(() => {})
    home.tabs?.onAnnounced(() => this.askForTurn())
  }

  get isComplete(): boolean {
    return this.reading.isComplete
  }

  whenMoreIsRead(scope: Scope): Promise<void> | undefined {
    return this.reading.whenMoreIsRead(scope)
  }

  /** For a query that asks for the latest of a collection, a table that can answer it before all has been read. */
  readLatest({ collection, isGroup, filters }: QuerySpec): Promise<DocumentTable> | undefined {
    for (const { field, operator, value } of isGroup ? [] : filters) {
      const [name] = field
      const isTime = field.length === 1 && (name === 'date' || name === 'createdAt')
      if (isTime && typeof value === 'string' && (operator === '>=' || operator === '>'))
        return this.reading.readLatest(collection, name, value)
    }
    return undefined
  }

  observe(observer: Observer): () => void {
    this.observers.add(observer)
    return () => this.observers.delete(observer)
  }

  observeReading(observer: ReadingObserver): void {
    this.readingObservers.add(observer)
  }

  submit(job: Job): void {
    this.waiting.push(job)
    this.askForTurn()
  }

  /** A job as a promise of what `run` returns. */
  perform<Result>(run: (draft: Draft) => Result): Promise<Result> {
    return new Promise((resolve, reject) => {
      let result: Result
      this.submit({
        run(draft) {
          result = run(draft)
        },
        done: (failure) => (failure ? reject(failure) : resolve(result)),
      })
    })
  }

  /** Ends when every turn asked for so far is over, tidying included. */
  idle(): Promise<void> {
    return this.lastTurn
  }

  private askForTurn(): void {
    if (this.isTurnDue) return
    this.isTurnDue = true
    // At once where nothing is in the way: the lock then comes while an import is still being handed over.
    const isFree = this.isComplete && this.openTurns === 0
    this.openTurns++
    this.lastTurn = isFree ? this.exclusiveTurn() : this.lastTurn.then(() => this.exclusiveTurn())
  }

  private async exclusiveTurn(): Promise<void> {
    try {
      await (this.home.tabs ? this.home.tabs.exclusively(() => this.turn()) : this.turn())
    } catch (cause) {
      this.fail(this.takeJobs(), storageError(cause))
    }
    this.openTurns--
  }

  private takeJobs(): Job[] {
    const jobs = this.waiting
    this.waiting = []
    this.isTurnDue = false
    return jobs
  }

  private async turn(): Promise<void> {
    if (!this.isComplete) await this.readRest()
    if (this.home.tabs) this.tell(await this.reading.catchUp())
    await this.mend()

    const together = new Draft(this.documents)
    const jobs = this.takeJobs()
    const outcomes: Outcome[] = []
    const pause = startPausing()
    for (const job of jobs) {
      await pause()
      outcomes.push(attempt(job, together))
    }
    const storageFailure = await this.store(outcomes).catch(storageError)
    if (storageFailure) return this.fail(jobs, storageFailure)

    const changed = together.changes.all()
    together.changes.moveInto(this.documents)
    this.finish(outcomes, changed)
    // Only after a write: a start has more urgent things to do.
    if (changed.length > 0 || this.documents.get(ERASURE)) await this.tidy()
  }

  private async store(outcomes: readonly Outcome[]): Promise<undefined> {
    const entries = outcomes.flatMap(({ entry }) => (entry?.length ? [entry] : []))
    if (entries.length === 0) return
    const { log } = this.reading
    if (log.isWiped) await log.tidy('all', this.documents)
    await log.append(entries)
  }

  private finish(outcomes: readonly Outcome[], changed: readonly Address[]): void {
    for (const { job, failure } of outcomes) job.done(failure)
    for (const observer of this.observers) observer(changed)
  }

  private fail(jobs: readonly Job[], failure: Error): void {
    this.finish(
      jobs.map((job) => ({ job, failure })),
      [],
    )
  }

  private tell(changed: readonly Address[]): void {
    if (changed.length > 0) this.finish([], changed)
  }

  private async readRest(): Promise<void> {
    const onRead = (collection: string) => {
      for (const observer of this.readingObservers) observer(collection)
    }
    try {
      this.tell(await this.reading.complete(onRead))
    } catch (cause) {
      const failure = storageError(cause)
      this.reading.fail(failure)
      throw failure
    }
    if (this.reading.log.isDamaged || this.documents.get(ERASURE)) this.askForTurn()
  }

  private async mend(): Promise<void> {
    const { log } = this.reading
    if (!log.isDamaged) return
    this.onLoss?.(log.lostDocs)
    await log.mend().catch((error) => console.warn('[database] mending failed', error))
  }

  /** A failure here loses nothing: the old records are still in their place. */
  private async tidy(): Promise<void> {
    const { log } = this.reading
    try {
      const part = log.untidyPart(this.documents)
      if (this.documents.get(ERASURE)) await this.erase()
      else if (part) await log.tidy(part, this.documents)
    } catch (error) {
      console.warn('[database] tidying failed', error)
    }
  }

  /** The mark goes last, so that an erasure which was cut short is done again. */
  private async erase(): Promise<void> {
    const { log } = this.reading
    await log.forgetDeleted(this.documents)
    const erased = stateAt(ERASURE, undefined)
    await log.append([[erased]])
    this.documents.put(erased)
  }
}

function attempt(job: Job, together: Draft): Outcome {
  const draft = new Draft(together)
  try {
    job.run(draft)
  } catch (error) {
    return { job, failure: error as Error }
  }
  const docs = draft.changes.all()
  const hasEdits = docs.length <= MOST_EDITED_DOCS
  const entry = hasEdits ? docs.map((doc) => loggedDoc(together.get(doc)?.data, doc)) : docs
  together.absorb(docs)
  return { job, entry }
}

function failWithStorage(cause: unknown): never {
  throw storageError(cause)
}

/**
 * The server's side of the built-in database: the documents that the log holds, and no others.
 * Memory follows the log and never runs ahead of it. Work is done in turns: each takes the tabs' lock,
 * reads what other tabs have added, and stores all the jobs that wait with one trip to the disk.
 */
import { Changes } from './changes'
import { storageError } from './databaseError'
import { type DocState, DocumentTable, stateAt } from './documents'
import { Draft } from './draft'
import type { Entry } from './log/entry'
import { Log } from './log/log'
import type { LogHome } from './log/logHome'
import type { Address } from './paths'
import { isSameValue } from './values/order'

export type Job = {
  /** What it leaves in the draft becomes one entry of the log. If it throws, nothing does. */
  readonly run: (draft: Draft) => void
  /** Called when the documents show the outcome, just before the observers hear of it. */
  readonly done: (failure?: Error) => void
}

/** Hears which documents changed: those of another tab's writes, and after every turn those of its jobs. */
type Observer = (changed: readonly Address[]) => void

type Outcome = { readonly job: Job; readonly docs?: readonly DocState[]; readonly failure?: Error }

export class DocumentServer {
  readonly documents = new DocumentTable()
  /** Ends when the log has been read; fails when the storage refuses. */
  readonly opened: Promise<void>
  private readonly home: LogHome
  private readonly log: Log
  private readonly onDamage: (() => void) | undefined
  private readonly observers = new Set<Observer>()
  private waiting: Job[] = []
  private lastTurn: Promise<void>
  private isTurnDue = false
  private hasReadLog = false
  private hasNewDamage = false

  constructor(home: LogHome, onDamage?: () => void) {
    this.home = home
    this.log = new Log(home)
    this.onDamage = onDamage
    this.opened = this.open()
    // Whoever uses the database hears of a failure; one that nobody uses has nobody to tell.
    this.lastTurn = this.opened.catch(() => {})
    home.tabs?.onAnnounced(() => this.askForTurn())
  }

  observe(observer: Observer): () => void {
    this.observers.add(observer)
    return () => this.observers.delete(observer)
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

  /** Reading alone needs no lock, so a start waits for no other tab, and leaving it asks no question. */
  private async open(): Promise<void> {
    try {
      await this.catchUp()
    } catch (cause) {
      throw storageError(cause)
    }
    if (this.hasNewDamage) this.askForTurn()
  }

  private askForTurn(): void {
    if (this.isTurnDue) return
    this.isTurnDue = true
    this.lastTurn = this.lastTurn.then(async () => {
      try {
        await (this.home.tabs ? this.home.tabs.exclusively(() => this.turn()) : this.turn())
      } catch (cause) {
        this.fail(this.takeJobs(), storageError(cause))
      }
    })
  }

  private takeJobs(): Job[] {
    const jobs = this.waiting
    this.waiting = []
    this.isTurnDue = false
    return jobs
  }

  private async turn(): Promise<void> {
    if (!this.hasReadLog || this.home.tabs) await this.catchUp()
    // Another tab may have mended it meanwhile.
    if (this.hasNewDamage && this.log.isDamaged) await this.tidy()
    this.hasNewDamage = false

    const together = new Draft(this.documents)
    const jobs = this.takeJobs()
    const outcomes = jobs.map((job) => attempt(job, together))
    const storageFailure = await this.store(outcomes).catch(storageError)
    if (storageFailure) return this.fail(jobs, storageFailure)

    const changed = together.changes.all()
    together.changes.moveInto(this.documents)
    this.finish(outcomes, changed)
    // Only after a write: a start has more urgent things to do.
    if (changed.length > 0 && this.log.isOvergrown(this.documents)) await this.tidy()
  }

  private async store(outcomes: readonly Outcome[]): Promise<undefined> {
    const batches = outcomes.flatMap(({ docs }) => (docs?.length ? [docs] : []))
    if (batches.length === 0) return
    if (this.log.isDamaged) await this.log.rewrite(this.documents)
    await this.log.append(batches)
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

  private async catchUp(): Promise<void> {
    const wasDamaged = this.log.isDamaged
    const entries = await this.log.readNew()
    if (!this.hasReadLog) this.documents.load(entries.flatMap(({ docs }) => docs))
    else if (entries.length > 0) this.finish([], this.adopt(entries))
    this.hasReadLog = true

    if (!this.log.isDamaged || wasDamaged) return
    this.hasNewDamage = true
    this.onDamage?.()
  }

  /** Takes over another tab's entries, and leaves alone the documents that are the same as before. */
  private adopt(entries: readonly Entry[]): DocState[] {
    const latest = new Changes()
    for (const { isFreshStart, docs } of entries) {
      if (isFreshStart) for (const doc of this.documents.all()) latest.put(stateAt(doc, undefined))
      for (const state of docs) latest.put(state)
    }

    const changed = latest.all().filter((state) => !isSameValue(this.documents.get(state)?.data, state.data))
    for (const state of changed) this.documents.put(state)
    return changed
  }

  /** A failure here loses nothing: the old log is still in its place. */
  private async tidy(): Promise<void> {
    await this.log.rewrite(this.documents).catch((error) => console.warn('[database] tidying failed', error))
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
  together.absorb(docs)
  return { job, docs }
}

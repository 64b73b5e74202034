/**
 * The batches that a client has started and the server has not answered yet, oldest first.
 *
 * On a good line a batch goes straight to the server. Otherwise it first goes into the outbox, a
 * collection that no caller can address. There it outlasts a reload and is seen by every tab; whichever
 * tab sends it takes it out in the same entry of the log, so it is applied exactly once.
 */
import type { DatabaseErrorCode } from '@/platform/database/errorCode'
import type { AccessRules, Caller } from '@/platform/local/database/accessRules'
import { DatabaseError } from '@/platform/local/database/databaseError'
import { applyBatch, Draft, timeNow } from '@/platform/local/database/draft'
import { randomId } from '@/platform/local/database/paths'
import type { DocumentServer } from '@/platform/local/database/server'
import type { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import type { Fields } from '@/platform/local/database/values/value'
import type { Write } from '@/platform/local/database/writes/write'
import type { Line } from './line'

/** The sender is kept with his writes: they are judged as his, whoever is signed in when the line returns. */
type Letter = {
  readonly caller: Caller | null
  readonly at: StoredTimestamp
  readonly writes: readonly Write[]
}

/** Takes a refused letter's place, so that the tab which wrote it learns why even if another sent it. */
type Refusal = { readonly code: DatabaseErrorCode; readonly message: string }

export type Batch = Letter & {
  /** Absent for a batch that went straight to the server. */
  readonly outboxPath?: string
  readonly waiters: ((failure?: Error) => void)[]
  isSent: boolean
}

export class WriteQueue {
  readonly batches = new Set<Batch>()
  private readonly byOutboxPath = new Map<string, Batch>()
  private readonly server: DocumentServer
  private readonly rules: AccessRules | undefined
  private readonly line: () => Line
  private readonly outbox: string
  private touched: string[] = []
  private slowTimer: ReturnType<typeof setTimeout> | undefined

  constructor(server: DocumentServer, rules: AccessRules | undefined, line: () => Line, phone = '') {
    this.outbox = `__outbox${phone}__`
    this.server = server
    this.rules = rules
    this.line = line
  }

  /** Takes up what an earlier run left unsent, and clears away the refusals that it left. */
  resume(): void {
    const left = this.server.documents.within({ collection: this.outbox, isGroup: false })
    this.follow(left.map(({ path }) => path))
    const refused = left.filter(({ data }) => isRefusal(data))
    if (refused.length === 0) return
    this.server.submit({
      run(draft) {
        for (const { path } of refused) draft.put(path, undefined)
      },
      done() {},
    })
  }

  add(writes: readonly Write[], caller: Caller | null, onAnswer: (failure?: Error) => void): Batch {
    const { state } = this.line()
    const letter: Letter = { caller, at: timeNow(), writes }
    const outboxPath =
      state === 'unreachable' || state === 'slow' ? `${this.outbox}/${randomId()}` : undefined
    const batch: Batch = { ...letter, outboxPath, waiters: [onAnswer], isSent: false }
    this.enter(batch)

    if (outboxPath) {
      this.server.submit({
        run: (draft) => draft.put(outboxPath, letter as unknown as Fields),
        done: (failure) => failure && this.settle(batch, failure),
      })
    }
    if (outboxPath || this.byOutboxPath.size > 0) this.sendWhenDue()
    else this.send(batch)
    return batch
  }

  /** Follows the outbox among the server's changed paths: another tab's letters, and every answer. */
  follow(paths: readonly string[]): void {
    let hasNewLetters = false
    for (const path of paths) {
      if (!path.startsWith(this.outbox)) continue
      const data = this.server.documents.get(path)?.data
      const batch = this.byOutboxPath.get(path)
      if (!data || isRefusal(data)) {
        if (batch) this.settle(batch, data && new DatabaseError(data.code, data.message))
      } else if (!batch) {
        const letter = data as unknown as Letter
        this.enter({ ...letter, outboxPath: path, waiters: [], isSent: false })
        this.touch(letter)
        hasNewLetters = true
      }
    }
    if (hasNewLetters) this.sendWhenDue()
  }

  /** The paths of the batches that were settled, or found in the outbox, since the last call. */
  takeTouched(): string[] {
    return this.touched.splice(0)
  }

  /** Ends when every batch that is in the queue now has been kept or refused. */
  async drained(): Promise<void> {
    await Promise.all([...this.batches].map(({ waiters }) => new Promise((resolve) => waiters.push(resolve))))
  }

  lineChanged(): void {
    clearTimeout(this.slowTimer)
    this.slowTimer = undefined
    this.sendWhenDue()
  }

  private sendWhenDue(): void {
    const line = this.line()
    if (line.state === 'unreachable' || this.slowTimer !== undefined) return
    const unsent = [...this.batches].filter(({ isSent }) => !isSent)
    if (line.state !== 'slow') {
      for (const batch of unsent) this.send(batch)
    } else if (unsent.length > 0) {
      this.slowTimer = setTimeout(() => {
        for (const batch of unsent) this.send(batch)
        this.lineChanged()
      }, line.delayMs)
    }
  }

  private send(batch: Batch): void {
    batch.isSent = true
    const line = this.line()
    const apply = (draft: Draft, at: StoredTimestamp) => {
      if (line.state === 'refusing' && writesTo(batch, line.collection)) {
        throw new DatabaseError(line.code ?? 'permission-denied', 'The database is set to refuse this write.')
      }
      applyBatch(draft, batch.writes, at, { caller: batch.caller, rules: this.rules })
    }

    const { outboxPath } = batch
    if (!outboxPath) {
      this.server.submit({
        run: (draft) => apply(draft, batch.at),
        done: (failure) => this.settle(batch, failure),
      })
      return
    }
    this.server.submit({
      run: (draft) => answerLetter(draft, outboxPath, (trial) => apply(trial, timeNow())),
      done(failure) {
        // The storage failed, so the letter is still in the outbox: it goes again with the next write.
        if (failure) batch.isSent = false
      },
    })
  }

  private enter(batch: Batch): void {
    this.batches.add(batch)
    if (batch.outboxPath) this.byOutboxPath.set(batch.outboxPath, batch)
  }

  private settle(batch: Batch, failure: Error | undefined): void {
    this.batches.delete(batch)
    if (batch.outboxPath) this.byOutboxPath.delete(batch.outboxPath)
    this.touch(batch)
    for (const waiter of batch.waiters) waiter(failure)
  }

  private touch({ writes }: Letter): void {
    for (const { path } of writes) this.touched.push(path)
  }
}

function writesTo({ writes }: Letter, collection: string | undefined): boolean {
  return !collection || writes.some(({ path }) => path.split('/').at(-2) === collection)
}

function isRefusal(data: Fields): data is Refusal {
  return 'code' in data
}

function answerLetter(draft: Draft, outboxPath: string, apply: (trial: Draft) => void): void {
  const letter = draft.get(outboxPath)?.data
  const isAnsweredAlready = !letter || isRefusal(letter)
  if (isAnsweredAlready) return

  const trial = new Draft(draft)
  try {
    apply(trial)
  } catch (error) {
    const { code, message } =
      error instanceof DatabaseError ? error : new DatabaseError('internal', String(error))
    draft.put(outboxPath, { code, message } satisfies Refusal)
    return
  }
  draft.absorb(trial)
  draft.put(outboxPath, undefined)
}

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
import { type Address, addressOf, lastSegment, pathOf, randomId } from '@/platform/local/database/paths'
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
  /** Its id in the outbox. Absent for a batch that went straight to the server. */
  readonly letterId?: string
  readonly waiters: ((failure?: Error) => void)[]
  isSent: boolean
}

export class WriteQueue {
  readonly batches = new Set<Batch>()
  private readonly byLetterId = new Map<string, Batch>()
  private readonly server: DocumentServer
  private readonly rules: AccessRules | undefined
  private readonly line: () => Line
  private readonly outbox: string
  private readonly touched: Address[] = []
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
    this.follow(left)
    const refused = left.filter(({ data }) => isRefusal(data))
    if (refused.length === 0) return
    this.server.submit({
      run(draft) {
        for (const doc of refused) draft.put(doc, undefined)
      },
      done() {},
    })
  }

  add(writes: readonly Write[], caller: Caller | null, onAnswer: (failure?: Error) => void): Batch {
    const { state } = this.line()
    const letter: Letter = { caller, at: timeNow(), writes }
    const letterId = state === 'unreachable' || state === 'slow' ? randomId() : undefined
    const batch: Batch = { ...letter, letterId, waiters: [onAnswer], isSent: false }
    this.enter(batch)

    if (letterId) {
      this.server.submit({
        run: (draft) => draft.put({ collection: this.outbox, id: letterId }, fieldsOf(letter)),
        done: (failure) => failure && this.settle(batch, failure),
      })
    }
    if (letterId || this.byLetterId.size > 0) this.sendWhenDue()
    else this.send(batch)
    return batch
  }

  /** Follows the outbox among the server's changes: another tab's letters, and every answer. */
  follow(changed: readonly Address[]): void {
    let hasNewLetters = false
    for (const address of changed.filter(({ collection }) => collection === this.outbox)) {
      const data = this.server.documents.get(address)?.data
      const batch = this.byLetterId.get(address.id)
      if (!data || isRefusal(data)) {
        if (batch) this.settle(batch, data && new DatabaseError(data.code, data.message))
      } else if (!batch) {
        const letter = letterFrom(data)
        this.enter({ ...letter, letterId: address.id, waiters: [], isSent: false })
        this.touched.push(...letter.writes)
        hasNewLetters = true
      }
    }
    if (hasNewLetters) this.sendWhenDue()
  }

  /** What the batches settled or found since the last call have written, where the server may not report it. */
  takeTouched(): Address[] {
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

    const { letterId } = batch
    if (!letterId) {
      this.server.submit({
        run: (draft) => apply(draft, batch.at),
        done: (failure) => this.settle(batch, failure),
      })
      return
    }
    this.server.submit({
      run: (draft) =>
        answerLetter(draft, { collection: this.outbox, id: letterId }, (trial) => apply(trial, timeNow())),
      done(failure) {
        // The storage failed, so the letter is still in the outbox: it goes again with the next write.
        if (failure) batch.isSent = false
      },
    })
  }

  private enter(batch: Batch): void {
    this.batches.add(batch)
    if (batch.letterId) this.byLetterId.set(batch.letterId, batch)
  }

  private settle(batch: Batch, failure: Error | undefined): void {
    this.batches.delete(batch)
    if (batch.letterId) this.byLetterId.delete(batch.letterId)
    const isAmongServerChanges = !failure && !batch.letterId && this.line().state !== 'unreachable'
    if (!isAmongServerChanges) this.touched.push(...batch.writes)
    for (const waiter of batch.waiters) waiter(failure)
  }
}

/** In the outbox a write names its document by the whole path. */
function fieldsOf({ caller, at, writes }: Letter): Fields {
  const stored = writes.map(({ collection, id, ...write }) => ({
    ...write,
    path: pathOf({ collection, id }),
  }))
  return { caller, at, writes: stored } as unknown as Fields
}

function letterFrom(data: Fields): Letter {
  const { caller, at, writes } = data as unknown as Omit<Letter, 'writes'> & { writes: { path: string }[] }
  return {
    caller,
    at,
    writes: writes.map(({ path, ...write }) => ({ ...write, ...addressOf(path) }) as Write),
  }
}

function writesTo({ writes }: Letter, name: string | undefined): boolean {
  return !name || writes.some(({ collection }) => lastSegment(collection) === name)
}

function isRefusal(data: Fields): data is Refusal {
  return 'code' in data
}

function answerLetter(draft: Draft, address: Address, apply: (trial: Draft) => void): void {
  const letter = draft.get(address)?.data
  const isAnsweredAlready = !letter || isRefusal(letter)
  if (isAnsweredAlready) return

  const trial = new Draft(draft)
  try {
    apply(trial)
  } catch (error) {
    const { code, message } =
      error instanceof DatabaseError ? error : new DatabaseError('internal', String(error))
    draft.put(address, { code, message } satisfies Refusal)
    return
  }
  draft.absorb(trial.changes.all())
  draft.put(address, undefined)
}

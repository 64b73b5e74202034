/** A batch of writes to the demo books, with the face of the database's own. */
import type { DocumentReference, SetOptions, WriteBatch } from '@/platform/database/types'
import type { Change } from '@/store/writes/steps'
import { demoCommit } from './demoBooks'
import { type DemoOp, demoOpOf } from './demoOp'

export class DemoBatch implements WriteBatch {
  private readonly ops: DemoOp[] = []

  set({ path }: DocumentReference, data: object, options?: SetOptions): this {
    return this.add(path, { does: 'set', data, options })
  }

  update({ path }: DocumentReference, data: object): this {
    return this.add(path, { does: 'update', data })
  }

  delete({ path }: DocumentReference): this {
    return this.add(path, { does: 'delete' })
  }

  /** Leaves the batch empty. */
  apply(): void {
    demoCommit(this.ops.splice(0))
  }

  async commit(): Promise<void> {
    this.apply()
  }

  private add(path: string, change: Change): this {
    this.ops.push(demoOpOf(path, change))
    return this
  }
}

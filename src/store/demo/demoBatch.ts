/** A batch of writes to the demo books, with the face of the database's own. */
import type { DocumentReference, SetOptions, WriteBatch } from '@/platform/database/types'
import { demoCommit } from './demoBooks'
import type { DemoOp } from './demoOp'

export class DemoBatch implements WriteBatch {
  private readonly ops: DemoOp[] = []

  set({ path }: DocumentReference, data: object, options: SetOptions = {}): this {
    if ('mergeFields' in options)
      return this.add({ path, kind: 'mergeFields', data, fields: options.mergeFields })
    return this.add({ path, kind: options.merge ? 'merge' : 'set', data })
  }

  update({ path }: DocumentReference, data: object): this {
    return this.add({ path, kind: 'update', data })
  }

  delete({ path }: DocumentReference): this {
    return this.add({ path, kind: 'delete' })
  }

  /** Leaves the batch empty. */
  apply(): void {
    demoCommit(this.ops.splice(0))
  }

  async commit(): Promise<void> {
    this.apply()
  }

  private add(op: DemoOp): this {
    this.ops.push(op)
    return this
  }
}

/*
 * Checks the demo's way of writing at two levels: applyDemoOp on a single record, then demoCommit,
 * which chains such writes and hands the outcomes to a sink. The second part registers a sink of
 * its own around each test and collects what it is told in `commits`, so a test can see both the
 * changes and the number of calls.
 */
import { deleteField, increment, serverTimestamp } from '@/platform/database/database'
import type { DocumentData } from '@/platform/database/types'
import { type DemoChange, demoCommit, registerDemoSink } from './demoBooks'
import { DEMO_UNKEPT_MESSAGE } from './demoMode'
import { applyDemoOp, DEMO_DELETE, DemoIncrement, type DemoOp } from './demoOp'

const path = 'users/demo/catalog/p1'

describe('applyDemoOp', () => {
  // Frozen at both levels, so an operation that wrote into the current record or its nested map
  // would throw instead of passing unnoticed.
  const current = Object.freeze({ stock: 2, name: 'سكر', size: Object.freeze({ width: 1 }) })

  it.each<{ write: string; op: DemoOp; after: DocumentData }>([
    {
      write: 'a set, which knows nothing of the old record',
      op: { path, kind: 'set', data: { stock: increment(1), no: undefined, rows: [{ gone: DEMO_DELETE }] } },
      after: { stock: 1, rows: [{}] },
    },
    {
      write: "a merge with the client's own transforms",
      op: { path, kind: 'merge', data: { stock: increment(1), name: deleteField(), size: { height: 2 } } },
      after: { stock: 3, size: { width: 1, height: 2 } },
    },
    {
      write: 'listed fields, which are replaced whole or removed',
      op: { path, kind: 'mergeFields', data: { stock: 9, size: { height: 2 } }, fields: ['name', 'size'] },
      after: { stock: 2, size: { height: 2 } },
    },
    {
      write: 'an update that reaches into a map and through a text',
      op: { path, kind: 'update', data: { 'size.width': DEMO_DELETE, 'name.short': 'س', stock: undefined } },
      after: { stock: 2, name: { short: 'س' }, size: {} },
    },
  ])('applies $write', ({ op, after }) => {
    // Strict, since toEqual would accept a field left behind as undefined where it has to be gone.
    expect(applyDemoOp(current, op)).toStrictEqual(after)
  })

  it('leaves a missing record missing under an update', () => {
    expect(applyDemoOp(undefined, { path, kind: 'update', data: { stock: 1 } })).toBeUndefined()
  })
})

describe('demoCommit', () => {
  const addTenth: DemoOp = { path, kind: 'update', data: { stock: new DemoIncrement(0.1) } }
  let commits: (readonly DemoChange[])[]
  let removeSink: () => void

  beforeEach(() => {
    commits = []
    removeSink = registerDemoSink({
      owns: ([area]) => area === 'users',
      // Has no stock and never takes in a commit, so a growing sum can only come from the outcomes
      // demoCommit carries along itself.
      read: () => ({ id: 'p1' }),
      commit: (changes) => commits.push(changes),
    })
  })

  afterEach(() => removeSink())

  it('builds each write on the one before, and tells the sink once', () => {
    const other = 'users/demo/catalog/p2'
    // Stock goes from nothing to 0.1, 0.2 and 0.3, rounded at each step; plain addition would end
    // at 0.30000000000000004. The update of p2 follows its deletion, finds no record and leaves it
    // deleted. Five writes thus become one change per path, in the order the paths first appeared.
    demoCommit([addTenth, { path: other, kind: 'delete' }, addTenth, { ...addTenth, path: other }, addTenth])
    expect(commits).toEqual([
      [
        { parts: path.split('/'), row: { id: 'p1', stock: 0.3 } },
        { parts: other.split('/'), row: undefined },
      ],
    ])
  })

  it.each<[DemoOp, string]>([
    [{ path: 'audit/demo/events/e1', kind: 'set', data: {} }, DEMO_UNKEPT_MESSAGE],
    [
      { path, kind: 'merge', data: { at: serverTimestamp() } },
      'النسخة التجريبية لا تعرف هذه القيمة: serverTimestamp',
    ],
  ])('applies nothing when a later write cannot be kept (%#)', (op, message) => {
    // The first write is valid and already worked out when the second throws, yet the sink hears
    // nothing, because committing starts only after the last outcome.
    expect(() => demoCommit([addTenth, op])).toThrow(message)
    expect(commits).toEqual([])
  })
})

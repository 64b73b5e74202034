/** The instructions that a write can carry in place of a value. */
import type { FieldValue } from '@/platform/database/types'
import { invalidArgument } from '@/platform/local/database/databaseError'
import { FieldInstruction, takeList } from './input'

export function deleteField(): FieldValue {
  return new FieldInstruction(() => ({ kind: 'delete' }))
}

export function serverTimestamp(): FieldValue {
  return new FieldInstruction(() => ({ kind: 'serverTimestamp' }))
}

export function increment(amount: number): FieldValue {
  return new FieldInstruction(() => {
    // Runs when the write is parsed and `editsIn` calls `toOperation`: `increment('1')` itself
    // returns, and the write that carries it throws. NaN passes, being of type number.
    if (typeof amount !== 'number') throw invalidArgument('increment() takes a number.')
    return { kind: 'increment', amount }
  })
}

export function arrayUnion(...items: unknown[]): FieldValue {
  // `takeList` stores an undefined item as null, and refuses an item that is itself a list or an
  // instruction.
  return new FieldInstruction(() => ({ kind: 'arrayUnion', items: takeList(items) }))
}

export function arrayRemove(...items: unknown[]): FieldValue {
  return new FieldInstruction(() => ({ kind: 'arrayRemove', items: takeList(items) }))
}

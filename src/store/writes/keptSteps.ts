/** The steps of a batch as plain data. The device keeps those of a refused one, so that a reload loses nothing of it. */

import { isPlainMap } from '@/core/values/plainMap'
import {
  arrayRemove,
  arrayUnion,
  deleteField,
  doc,
  getDb,
  increment,
  serverTimestamp,
} from '@/platform/database/database'
import { transformOf } from '@/platform/database/transforms'
import type { FieldValue } from '@/platform/database/types'
import { kindAt } from './notes'
import { type Change, isWhole, type Step } from './steps'

export type KeptStep = {
  readonly path: string
  readonly change: Change
  readonly before?: object
  /** This part of a large batch was not refused. */
  readonly landed?: true
}

/** Stands in a kept value for an instruction, with its name and what that was given. */
const INSTRUCTION = '$instruction'

const MAKERS: Readonly<Record<string, (...operands: never[]) => FieldValue>> = {
  arrayRemove,
  arrayUnion,
  deleteField,
  increment,
  serverTimestamp,
}

export function keptSteps(steps: readonly Step[], refused: readonly Step[]): KeptStep[] {
  return steps.map((step) => ({
    path: step.ref.path,
    change: inside(step.change, asData) as Change,
    before: whatMatters(step),
    ...(!refused.includes(step) && { landed: true }),
  }))
}

/** Each sale of the owner counts up in the settings, which hold his logo: of them, only the written fields. */
function whatMatters({ ref, change, before }: Step): object | undefined {
  if (!before || change.does === 'delete' || isWhole(change) || kindAt(ref.path) !== 'settings') return before
  const written = new Set(Object.keys(change.data).map((name) => name.split('.')[0]))
  return Object.fromEntries(Object.entries(before).filter(([name]) => written.has(name)))
}

export function stepOf({ path, change, before }: KeptStep): Omit<Step, 'item'> {
  return { ref: doc(getDb(), path), change: inside(change, asWritten) as Change, before }
}

function asData(value: unknown): unknown {
  const { name, operands = [] } = transformOf(value) ?? {}
  return name ? { [INSTRUCTION]: [name, ...operands] } : inside(value, asData)
}

function asWritten(value: unknown): unknown {
  const [name, ...operands] = (isPlainMap(value) && (value[INSTRUCTION] as [string, ...never[]])) || []
  return name ? MAKERS[name]?.(...operands) : inside(value, asWritten)
}

function inside(value: unknown, change: (part: unknown) => unknown): unknown {
  if (Array.isArray(value)) return value.map(change)
  if (!isPlainMap(value)) return value
  return Object.fromEntries(Object.entries(value).map(([field, part]) => [field, change(part)]))
}

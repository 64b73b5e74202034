/**
 * The switch that says the books are being replaced, as by a wipe or the restore of a backup. Whatever
 * writes in the background asks it first: among half-restored books it would issue again what it issued before.
 */
import { createCell, useCell } from '@/store/cell'

/** A count, because a restore begins with a wipe. */
const replacements = createCell(0)

export async function whileReplacingBooks<Result>(replace: () => Promise<Result>): Promise<Result> {
  replacements.set(replacements.get() + 1)
  try {
    return await replace()
  } finally {
    replacements.set(replacements.get() - 1)
  }
}

export function isReplacingBooks(): boolean {
  return replacements.get() > 0
}

export function useReplacingBooks(): boolean {
  return useCell(replacements) > 0
}

/**
 * The switch that says the books are being replaced, as by a wipe or the restore of a backup. Whatever
 * writes in the background asks it first: among half-restored books it would issue again what it issued before.
 */

/** A count, because a restore begins with a wipe. */
let replacements = 0

export async function whileReplacingBooks<Result>(replace: () => Promise<Result>): Promise<Result> {
  replacements += 1
  try {
    return await replace()
  } finally {
    replacements -= 1
  }
}

export function isReplacingBooks(): boolean {
  return replacements > 0
}

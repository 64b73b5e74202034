/** The till's operations fail with the sentence that the cashier reads. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

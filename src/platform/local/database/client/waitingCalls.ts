/** Calls that were made too early, in their order. */
export type Call = { readonly run: () => void; readonly fail: (error: Error) => void }

export class WaitingCalls {
  /** Absent once the wait is over. */
  private calls: Call[] | undefined = []
  private failure: Error | undefined

  get isEmpty(): boolean {
    return !this.calls?.length
  }

  /** Runs it at once when nothing is waited for any more. */
  add(call: Call): void {
    if (this.calls) this.calls.push(call)
    else if (this.failure) call.fail(this.failure)
    else call.run()
  }

  end(failure?: Error): void {
    const calls = this.calls ?? []
    this.calls = undefined
    this.failure = failure
    for (const call of calls) this.add(call)
  }
}

import { useRef, useState } from 'react'

import { LedgerRefusal } from '@/core/values/refusal'
import type { PrintOutcome } from './printing'
import type { PrintJob } from './resolvePrint'
import { withMarks } from './withMarks'

/** The sheets are loaded with the first document that is printed. */
const loadPrinting = () => import('./printing')

type Action = 'print' | 'share'

type MakeJob = (target: PrintJob['target']) => PrintJob | undefined | Promise<PrintJob | undefined>

export type Printing = {
  readonly busy: Action | undefined
  /** Of the last print. */
  readonly state: PrintOutcome | 'running' | undefined
  /** Why no file could be made or sent. What was printed before stays printed. */
  readonly unsent: PrintOutcome | undefined
  readonly print: () => void
  readonly share: () => void
}

/** Prints a document and shares it as a file: one thing at a time, and what goes wrong is part of the state. */
export function usePrinting(makeJob: MakeJob, shareTitle?: string): Printing {
  // Set at once: a second tap may come before the next drawing.
  const isUnderWay = useRef(false)
  const [busy, setBusy] = useState<Action>()
  const [state, setState] = useState<Printing['state']>()
  const [unsent, setUnsent] = useState<Printing['unsent']>()

  async function printed(): Promise<PrintOutcome> {
    const job = await withMarks(await makeJob('printer'))
    return job ? (await loadPrinting()).printJobNative(job) : { kind: 'failed', reason: 'not-ready' }
  }

  async function shared(): Promise<PrintOutcome | undefined> {
    const job = await withMarks(await makeJob('pdf'))
    if (!job) return { kind: 'failed', reason: 'not-ready' }
    await (await loadPrinting()).shareJobNative(job, shareTitle)
    return undefined
  }

  async function run(action: Action): Promise<void> {
    if (isUnderWay.current) return
    isUnderWay.current = true
    setBusy(action)
    setUnsent(undefined)
    if (action === 'print') setState('running')
    const setOutcome = action === 'print' ? setState : setUnsent
    try {
      setOutcome(await (action === 'print' ? printed() : shared()))
    } catch (error) {
      if (error instanceof LedgerRefusal) return setOutcome({ kind: 'refused', sentence: error.message })
      console.warn(action, error)
      setOutcome({ kind: 'failed', reason: 'pdf' })
    } finally {
      isUnderWay.current = false
      setBusy(undefined)
    }
  }

  return { busy, state, unsent, print: () => void run('print'), share: () => void run('share') }
}

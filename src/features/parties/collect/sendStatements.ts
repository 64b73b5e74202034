/** Account statements to many customers on WhatsApp, one after the other. */
import type { RecordId } from '@/core/records/record'
import { sendViaWhatsApp } from '@/store/webService/whatsapp'
import { shopUid } from '@/store/writes/paths'

export type Addressee = { readonly id: RecordId; readonly name: string }

export type StatementRun = {
  readonly of: number
  readonly done: number
  readonly sent: number
  /** A line for each customer whom it did not reach. */
  readonly failures: readonly string[]
  readonly isFinished: boolean
  /** Why the service takes no more for now: then the rest was not tried. */
  readonly stopped?: string
}

/** The next customer would be refused for the same reason. */
const ENDS_THE_RUN = ['cap', 'rate_limited']

/** `report` is told after every customer. `isStopped` is asked before each, so the one in hand is still sent. */
export async function sendStatements(
  addressees: readonly Addressee[],
  report: (run: StatementRun) => void,
  isStopped: () => boolean,
): Promise<StatementRun> {
  let run: StatementRun = { of: addressees.length, done: 0, sent: 0, failures: [], isFinished: false }
  const tell = (fields: Partial<StatementRun>) => {
    run = { ...run, ...fields }
    report(run)
    return run
  }
  const shop = shopUid()
  tell({})
  for (const { id, name } of addressees) {
    if (isStopped()) break
    const result = await sendViaWhatsApp('statement', id, shop)
    if (result.ok) tell({ done: run.done + 1, sent: run.sent + 1 })
    else if (ENDS_THE_RUN.includes(result.code)) return tell({ isFinished: true, stopped: result.message })
    else tell({ done: run.done + 1, failures: [...run.failures, `${name}: ${result.message}`] })
  }
  return tell({ done: run.of, isFinished: true })
}

/*
 * Takes a set of targets from the question to the result. Asking makes a preview first, which
 * either ends at once in a result, when nothing can be deleted, or fills an alert; agreeing there
 * starts the run. Progress and result are state for the screen, while two refs hold what running
 * code must read at once: whether a run is on, and whether a stop was asked for.
 */
import { useRef, useState } from 'react'

import {
  type BulkDeleteResult,
  type BulkProgress,
  previewBulkDelete,
  runBulkDelete,
} from '@/books/trash/bulkDelete'
import { NO_ROWS } from '@/core/records/lists'
import { confirmTitle, type DeletePreflight, totalsText } from '@/core/trash/preflight'
import type { DeleteTarget } from '@/core/trash/targets'
import { counted, NOUNS } from '@/core/values/counted'
import { withLoweredReceipts } from '@/features/sales/voucher/loweredReceipts'
import { showAlert } from '@/platform/device/alerts'
import { storedRow } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { reasonOf } from '@/store/writes/refusalCode'

type BulkRunOptions = {
  /** What the trash calls the deletion; without one, the number of its documents. */
  readonly groupLabel?: string
  /**
   * Called after a run, failed ones included, but not when the question is cancelled or the
   * preview finds nothing to delete.
   */
  readonly onEnded: () => void
}

const NOTHING_DONE: BulkDeleteResult = {
  deleted: NO_ROWS,
  carried: NO_ROWS,
  skipped: NO_ROWS,
  failed: NO_ROWS,
  notReached: NO_ROWS,
}

/** A deletion of several records: the question before it, its progress, a way to stop it, and its result. */
export function useBulkRun({ groupLabel, onEnded }: BulkRunOptions) {
  const can = useCapabilities()
  const [progress, setProgress] = useState<BulkProgress>()
  const [result, setResult] = useState<BulkDeleteResult>()
  // A ref, because a second call before the next render would still see the old state and start
  // another run.
  const isRunning = useRef(false)
  const isStopAsked = useRef(false)

  // The run is given all the targets, not only the runnable ones. The preview serves here for the
  // first total, and for the skipped list if the run throws.
  async function run(targets: readonly DeleteTarget[], { run: runnable, skipped }: DeletePreflight) {
    if (isRunning.current) return
    isRunning.current = true
    isStopAsked.current = false
    setResult(undefined)
    setProgress({ done: 0, total: runnable.length, label: '' })
    try {
      // Reads the ref at each call, so a stop asked for after the start is still seen.
      const shouldStop = () => isStopAsked.current
      setResult(await runBulkDelete(targets, { can, groupLabel, shouldStop, onProgress: setProgress }))
    } catch (error) {
      // The error belongs to the run and not to one record. The first target only fills the place
      // the type asks for, and the empty label lets the message stand alone.
      const failed = targets
        .slice(0, 1)
        .map((target) => ({ target, label: '', message: reasonOf(error, 'تعذّر الحذف، حاول مجددًا.') }))
      setResult({ ...NOTHING_DONE, skipped, failed })
    }
    // Placed after the catch, so that a failed run also frees the way for the next one.
    isRunning.current = false
    setProgress(undefined)
    onEnded()
  }

  function ask(targets: readonly DeleteTarget[]) {
    const preflight = previewBulkDelete(targets, can)
    // There is nothing to agree to, but he is told why.
    if (preflight.run.length === 0) return setResult({ ...NOTHING_DONE, skipped: preflight.skipped })
    // The title counts what is carried along as well: three targets that bring two more documents
    // ask about five.
    showAlert({
      title: confirmTitle(preflight.run.length + preflight.carried.length, preflight.run[0]?.kind),
      message: withLoweredReceipts(forecastOf(preflight), preflight.run),
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'نعم، احذف', style: 'destructive', onPress: () => run(targets, preflight) },
      ],
    })
  }

  /** The record in hand is finished first. */
  function stop() {
    isStopAsked.current = true
  }

  return { progress, result, ask, stop }
}

function forecastOf({ run, totals, skipped }: DeletePreflight): string {
  const carried = totals.carried > 0 ? `، وما يتبعها: ${counted(totals.carried, NOUNS.document)}` : ''
  // The type is read from the stored invoice, as a quote must not promise a change of stock. An
  // invoice that is not found counts as no sale.
  const hasSale = run.some(({ kind, id }) => kind === 'invoice' && storedRow('invoices', id)?.type === 'sale')
  const sales = hasSale ? ' تُعاد الكميات إلى المخزون، وتخرج المبيعات ودفعاتها من التقارير.' : ''
  const going = `إلى سلة المحذوفات: ${totalsText(totals)}${carried}.${sales} تستعيد من السلة ما تشاء قبل أن يُحذف نهائيًا.`
  return skipped.length > 0
    ? `${going}\nيتعذّر حذف ${counted(skipped.length, NOUNS.document)} مما حدّدت.`
    : going
}

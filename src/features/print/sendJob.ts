/** Prints a document or shares it as a file from where only an alert can tell that it failed, as from a row. */
import { showAlert } from '@/platform/device/alerts'
import { refusalText } from '@/ui/notices/refusals'
import type { PrintJob } from './resolvePrint'
import { withMarks } from './withMarks'

type Words = { readonly failure: string; readonly shareTitle?: string }

export async function sendJob(
  makeJob: () => PrintJob | undefined | Promise<PrintJob | undefined>,
  { failure, shareTitle }: Words,
): Promise<void> {
  try {
    const job = await withMarks(await makeJob())
    if (!job) throw new Error('not-ready')
    const { printJobNative, shareJobNative } = await import('./printing')
    if (job.target === 'pdf') return await shareJobNative(job, shareTitle)
    const outcome = await printJobNative(job)
    if (outcome.kind === 'failed') throw new Error(outcome.reason)
  } catch (error) {
    console.warn('send', error)
    showAlert({ title: failure, message: refusalText(error, 'حاول مجددًا.') })
  }
}

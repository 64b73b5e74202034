import type { PrintJob } from './resolvePrint'

/** The sheets are loaded with the first document that is printed. */
export async function shareJob(job: PrintJob, dialogTitle?: string): Promise<void> {
  const { shareJobNative } = await import('./printing')
  return shareJobNative(job, dialogTitle)
}

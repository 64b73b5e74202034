/** What is said of a document that is not stored yet. */
import { documentErrorText } from '@/core/attachments/documentErrors'
import { formatBytes, SOURCE_LABEL } from '@/core/attachments/fileTypes'
import type { Attachment } from '@/core/records/attachment'
import { type DateFormat, formatDay, isoDay } from '@/core/values/days'

export type DocumentState = { readonly text: string; readonly tone: 'debt' | 'warn' }

/** Nothing for one that is stored. */
export function statusOf({ status, error }: Pick<Attachment, 'status' | 'error'>): DocumentState | undefined {
  if (status === 'ready') return undefined
  if (status === 'failed') return { text: documentErrorText(error), tone: 'debt' }
  return {
    text: error === 'disk_low' ? 'الخادم ممتلئ مؤقتًا، يُرفع لاحقًا' : 'بانتظار الرفع',
    tone: 'warn',
  }
}

export function dayOf({ createdAt = '' }: Pick<Attachment, 'createdAt'>, format?: DateFormat): string {
  return createdAt && formatDay(isoDay(Date.parse(createdAt)), format)
}

/** All that is known of it, for the sheet that offers what to do with it. */
export function factsOf(document: Attachment, format?: DateFormat): string {
  const { size, source, createdByName } = document
  const facts = [dayOf(document, format), formatBytes(size), SOURCE_LABEL[source], createdByName]
  const state = statusOf(document)
  const line = facts.filter(Boolean).join(' · ')
  return state ? `${line}\n${state.text.replace(/\.?$/, '.')}` : line
}

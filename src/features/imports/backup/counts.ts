/*
 * Words the invoice and customer counts identically for the page, the comparison and the messages.
 */
import { counted, NOUNS } from '@/core/values/counted'

type Counts = { readonly invoices: number; readonly customers: number }

export function countsText({ invoices, customers }: Counts): string {
  return `${counted(invoices, NOUNS.invoice)} · ${counted(customers, NOUNS.customer)}`
}

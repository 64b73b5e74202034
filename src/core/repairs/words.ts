/** Counted words of the workshop: its tickets, the devices, and for how long one has been there. */
import { counted, NOUNS, type NounForms } from '@/core/values/counted'

export const DEVICE: NounForms = ['جهاز واحد', 'جهازين', 'أجهزة', 'جهازًا']

export const TICKET: NounForms = ['تذكرة واحدة', 'تذكرتين', 'تذاكر', 'تذكرة']

/** A phone whose clock runs behind may see a day that is still to come. */
export function agoWords(days: number): string {
  if (days <= 0) return 'اليوم'
  return days === 1 ? 'منذ يوم' : `منذ ${counted(days, NOUNS.day)}`
}

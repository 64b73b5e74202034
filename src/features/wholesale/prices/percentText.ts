import { parseQty } from '@/core/values/typedNumbers'

/** The percent off that was typed. A blank field means no rule. */
export function typedPercent(text: string): number | undefined {
  return text.trim() ? parseQty(text) : undefined
}

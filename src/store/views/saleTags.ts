import { tagUses } from '@/core/sales/saleTags'
import { viewHook } from './view'

/** By tag id: on how many of the business's documents it stands. */
export const useTagUses = viewHook(({ invoices }) => invoices && tagUses(invoices))

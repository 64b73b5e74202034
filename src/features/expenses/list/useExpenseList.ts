/*
 * Holds the filters of the expense page and works out the listed rows again when the expenses,
 * names or filters change. Until the expenses load, both lists are undefined.
 */
import { useMemo, useState } from 'react'

import { byId, NO_ROWS } from '@/core/records/lists'
import { useExpenseCategories, useSuppliers } from '@/store/views/lists'
import { useExpensesBetween } from '@/store/views/takings'
import { usePrepared } from '@/ui/pickers/useSearch'
import { type ExpenseFilters, filterExpenses, isFiltering, NO_FILTERS, wordsOf } from './expenseList'

/**
 * Kept outside the hook, so every render passes the same object. Archived categories are included
 * because old expenses may still carry them.
 */
const EVERY_CATEGORY = { includeArchived: true }

export type ExpenseListState = ReturnType<typeof useExpenseList>

/** The expenses, the newest first, and what the search and the filters leave of them. */
export function useExpenseList(from: Omit<ExpenseFilters, 'text'>) {
  const expenses = useExpensesBetween(undefined, undefined)
  usePrepared(expenses, wordsOf)
  const categories = useExpenseCategories(EVERY_CATEGORY)
  const suppliers = useSuppliers()
  // The starting filters are read on the first render only; a later change of `from` does not
  // reach them.
  const [filters, setFilters] = useState({ ...NO_FILTERS, ...from })
  const listed = useMemo(
    () =>
      expenses && filterExpenses(expenses, filters, [...(categories ?? NO_ROWS), ...(suppliers ?? NO_ROWS)]),
    [expenses, filters, categories, suppliers],
  )
  return {
    expenses,
    listed,
    categories: byId(categories),
    suppliers: byId(suppliers),
    filters,
    isFiltering: isFiltering(filters),
    changeFilters: (change: Partial<ExpenseFilters>) => setFilters((were) => ({ ...were, ...change })),
  }
}
